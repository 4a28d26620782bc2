#pragma once

#include <QObject>
#include <QTimer>

#include <memory>

class Grabacion61;
class SheetTrace;
struct Prepared;

/// Keeps the values of the running chip beside the operands of the active sheet.
class SheetTracer : public QObject {
    Q_OBJECT
public:
    SheetTracer(Grabacion61 &link, SheetTrace &sheet);
    ~SheetTracer() override;

    /// Starts on the open port, which has been taken for the trace. It is given back when the trace
    /// ends, also when that is at once; the status bar then says why.
    void Trazado(const Prepared &prepared);
    void step();
    void stop(); ///< nothing happens when no trace runs

signals:
    void framed(const QString &bytes);

private:
    struct Run;

    void matchSheet();
    void end(const QString &why);

    Grabacion61 &m_link;
    SheetTrace &m_sheet;
    std::unique_ptr<Run> m_run;
    QTimer m_steps;
};
