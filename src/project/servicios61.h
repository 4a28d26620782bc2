#pragma once

#include <QObject>
#include <QString>

/// What the user works on, and the one voice that speaks to the windows.
class Servicios61 : public QObject {
    Q_OBJECT
public:
    QString Mensaje() const { return m_mensaje; }
    void Mensaje(const QString &text); ///< an empty text only refreshes the status bar

    QString path;                     ///< of the open document; empty: never saved
    bool assemblyMode = false;        ///< "Paquete En Assembler"
    QString Archivoasm, assemblyText; ///< its file, and the text as the editor last stored it
    QString Dirzvd, Dirzvp, Dirasm, Dirimp, Dirobjeto;

signals:
    void changed();         ///< message, marks, name, mode: status bar, toolbar, caption
    void aboutToRead();     ///< store what is being typed, now
    void programReplaced(); ///< another program is open: close its windows, reload the palette
    void treeChanged(const QString &key); ///< rebuild the project tree and go to key; empty: stay
    void goTo(const QString &key);
    void sheetChanged();
    void showRow(int row);                ///< a build failed at this block
    void showRoutine(qsizetype position); ///< or here in the user's assembler text, from 1

private:
    QString m_mensaje;
};
