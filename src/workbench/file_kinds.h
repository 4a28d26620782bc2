#pragma once

#include "project/working_folders.h"

struct Workbench;

/// What a file dialog offers, and where the user keeps such files.
struct FileKind {
    QString filter;
    const WorkingFolder &folder; ///< where the dialog starts
    bool movesFolder = true;     ///< the folder of the chosen file takes its place
};

namespace fileKind {

inline const FileKind program{u"Zelvatronic (*.Zvd)|*.zvd|Todos (*.*)|*.*"_s,
                              workingFolder::programs};
inline const FileKind importable{program.filter, workingFolder::imports};
inline const FileKind programTemplate{u"Plantillas (*.Zvp)|*.zvp|Todos (*.*)|*.*"_s,
                                      workingFolder::templates};
inline const FileKind assembly{u"Assembler (*.Asm)|*.Asm|Todos (*.*)|*.*"_s,
                               workingFolder::assembly};
inline const FileKind assemblyTemplate{u"Include (*.Plt)|*.Plt|Todos (*.*)|*.*"_s,
                                       workingFolder::assembly, false};

} // namespace fileKind

/// Asks for a file to open or to write; empty: cancelled. Its folder is where the next dialog of
/// the kind starts, in this run and in later ones.
QString askForFile(Workbench &workbench, const FileKind &kind);
QString askForTarget(Workbench &workbench, const FileKind &kind, const QString &proposal);
/// One to open, or the name of one to be made.
QString askForFileOrName(Workbench &workbench, const FileKind &kind, const QString &proposal);
