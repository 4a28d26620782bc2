#pragma once

#include "model/program/ubicacion61.h"
#include "project/place.h"

#include <QObject>
#include <QString>

/// Who works with the serial port. Only one can.
enum class PortOwner { Nobody, Programmer, Trace, Plotter, Grapher, Terminal };

/// The windows that stand beside the child windows, and that a command can call up.
enum class Tool { Explorer, Palette, Tutorial, Devices };

/// What the user works on, and the one voice that speaks to the windows.
class Servicios61 : public QObject {
    Q_OBJECT
public:
    QString Mensaje() const { return m_mensaje; }
    void Mensaje(const QString &text); ///< an empty text only refreshes the status bar

    PortOwner portOwner() const { return m_portOwner; }
    /// False: somebody else has the port, and keeps it.
    [[nodiscard]] bool takePort(PortOwner owner);
    void releasePort(PortOwner owner); ///< nothing happens when it is not his

    QString path;                     ///< of the open document; empty: never saved
    bool assemblyMode = false;        ///< "Paquete En Assembler"
    QString Archivoasm, assemblyText; ///< its file, and the text as the editor last stored it
    QString Dirzvd, Dirzvp, Dirasm, Dirimp, Dirobjeto;
    /// Tree key of the active child window; empty: there is none. The main window writes it.
    QString Menuactual;
    bool Inserta = false; ///< a device goes before the block that is clicked, not in its place
    /// What the user did last, as the index of the tutorials names it: "DEV_55", "TRE_U1",
    /// "WIZ_SALIDAS".
    QString tutorialContext;

signals:
    void changed();     ///< message, marks, name, mode: status bar, toolbar, caption
    void told();        ///< a message that the user should read
    void aboutToRead(); ///< store what is being typed, now
    /// The program is about to go, or the run to end: whoever has the port stops, now.
    void aboutToLeave();
    void programReplaced(); ///< another program is open: close its windows, reload the palette

    // What has changed; see edited().
    void treeChanged(const QString &key); ///< rebuild the project tree and go to key; empty: stay
    void sheetChanged();
    void configurationChanged();

    void placeChosen(const Place &place);  ///< open its window; see Seleccionamenu()
    void placeLeft(Place::Kind kind);      ///< close the window that shows such places
    void explorerChanged();                ///< its tree, its tab or its yellow node
    void showText(const QString &text);    ///< select it in the document just opened
    void showRow(int row, CursorMark why); ///< a build failed at this block
    void showRoutine(qsizetype position);  ///< or here in the user's assembler text, from 1
    void showCursor();                     ///< it has moved on the active sheet
    void releaseAtCursor();                ///< as if its place on the sheet were clicked again
    void traced();                         ///< `SheetTrace` has other values
    void beep(int times);
    void showTool(Tool tool);
    void showHelp(int context);
    void openDialog(const QString &code); ///< such as "ANALOGO"
    void closeDialog();                   ///< without storing it

private:
    QString m_mensaje;
    PortOwner m_portOwner = PortOwner::Nobody;
};
