#pragma once

#include "workbench/workbench.h"

/// What a file dialog offers, and where the user keeps such files.
struct FileKind {
    QString filter;
    QString Servicios61::*folder; ///< where the dialog starts
    QString setting = {};         ///< remembers the folder; empty: it is not remembered
};

namespace fileKind {

inline const FileKind program{u"Zelvatronic (*.Zvd)|*.zvd|Todos (*.*)|*.*"_s, &Servicios61::Dirzvd,
                              u"Zelvatronic Dirzvd"_s};
inline const FileKind programTemplate{u"Plantillas (*.Zvp)|*.zvp|Todos (*.*)|*.*"_s,
                                      &Servicios61::Dirzvp, u"Zelvatronic Dirzvp"_s};
inline const FileKind assembly{u"Assembler (*.Asm)|*.Asm|Todos (*.*)|*.*"_s, &Servicios61::Dirasm,
                               u"Zelvatronic Dirasm"_s};
inline const FileKind assemblyTemplate{u"Include (*.Plt)|*.Plt|Todos (*.*)|*.*"_s,
                                       &Servicios61::Dirasm};

} // namespace fileKind

/// Asks for a file to open or to write; empty: cancelled. Its folder is where the next dialog of
/// the kind starts, in this run and in later ones.
QString askForFile(Workbench &workbench, const FileKind &kind);
QString askForTarget(Workbench &workbench, const FileKind &kind, const QString &proposal);
