#pragma once

#include "model/program/ubicacion61.h"

#include <QList>
#include <QObject>

class ChildArea;
class frmTarea;
struct Place;
struct Workbench;

/// Opens a task window for each sheet that the user goes to, and keeps them in step with the
/// project tree and the main window.
class SheetWindows : public QObject {
    Q_OBJECT
public:
    SheetWindows(Workbench &workbench, ChildArea &area);

private:
    QList<frmTarea *> windows() const;
    frmTarea *Buscaventana(int segment) const; ///< null: it is not open

    void Frmopentsk(const Place &place);
    void showRow(int row, CursorMark why);
    void followActiveWindow();
    void followTree();

    Workbench &m_workbench;
    ChildArea &m_area;
};
