#pragma once

#include <QList>
#include <QString>

class AliasTable;
struct AssemblyError;
class Programa61;

/// Why a build gave no image, and where the user can mend it.
struct BuildFailure {
    enum class Place {
        Block,   ///< `where`: its row
        Routine, ///< `where`: position in the user's assembler text, from 1
        Setting,
        Program ///< to be stored or built again
    };
    Place place = Place::Setting;
    int where = 0;
    QString message;
};

/// The error to tell of. A program that outgrows the memory has wrong addresses all over, and what
/// the libraries check themselves says so.
const AssemblyError &causeOf(const QList<AssemblyError> &errors);

/// Finds what the assembler complains about. `code` is the text that it read.
BuildFailure failureAt(const AssemblyError &error, const QString &code, const Programa61 &programa,
                       const AliasTable &aliases);
/// The same for a text that the user wrote as a whole.
BuildFailure failureInText(const AssemblyError &error, const QString &text);
