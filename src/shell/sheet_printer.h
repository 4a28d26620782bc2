#pragma once

#include <QObject>

#include <memory>

class QPrinter;
struct Nodoarbol;
class QWidget;
struct Workbench;

/// The printer that sheets go to, from the moment that the user has asked for one.
class SheetPrinter : public QObject {
    Q_OBJECT
public:
    SheetPrinter(Workbench &workbench, QWidget &window);
    ~SheetPrinter() override;

    void Configurarimpresora();
    void Imprimir(); ///< the active sheet

    QPrinter &printer(); ///< as it is set up

private:
    bool choosePrinter(const QString &title, const QString &accepting); ///< false: cancelled
    bool hasTarget();
    bool print(const Nodoarbol &sheet); ///< a file whole or not at all

    Workbench &m_workbench;
    QWidget &m_window;
    std::unique_ptr<QPrinter> m_printer; ///< looking for printers takes time
};
