#pragma once

#include "project/program_document.h"

#include <QList>

class Prompts;

/// What happens to a part of another program that is taken over.
enum class ImportMode { None, Reemplaza, Complementa, Adiciona, Completa, Sobreescribe };
QString nameOf(ImportMode mode);

/// A row of the list from which the user picks parts of another program.
struct ImportRow {
    enum class Kind {
        Gap,
        Separator,
        Group,
        Subgroup, ///< within a group
        Configuration,
        Task,
        State,
        Routine,
        Module,
        Documentation,
        Devices,
        Routines ///< the assembler routines
    };
    Kind kind = Kind::Gap;
    QString text = {}; ///< a code and a caption; behind a title, a mark
    QString name = {}; ///< of the sequence, task, state or routine
    int first = 0;     ///< segment, or first row of the configuration
    int count = 0;     ///< rows of the configuration
    ImportMode mode = ImportMode::None;
};

/// Another program, as it was stored, and the parts of it that can be taken over.
struct Import {
    ProgramDocument other;
    QList<ImportRow> rows;
};

/// Reads another program. Nothing when it is none or was saved by another version, which the user
/// is told.
std::optional<Import> Activaimportacion(const QString &path, Prompts &prompts);

/// A click on a row changes its mode; on the title of a group, that of all its rows,
/// but for tasks without blocks, which would only empty those of the program.
void Seleccionaimportacion(Import &import, int row);
