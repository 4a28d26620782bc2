#pragma once

#include "build/resources/alias_table.h"
#include "build/resources/named_things.h"

#include <QSet>
#include <QStringList>

#include <array>
#include <utility>

/// For each slot of the scan, normal slots first, the two-digit numbers of the tasks that run in
/// it.
using TaskGroups = std::array<QString, 64>;

/// The variables that a running target can show.
struct TraceMap {
    QString text; ///< "||", slot, kind, "=", name, "//", source, "_" ...; "X" when there is none
    int count = 0;
};

/// What a macro was called with: three arguments from 1 on, and its instruction code.
using MacroArguments = std::array<QString, 10>;
namespace macro_argument {
inline constexpr std::size_t first = 1, count = 3;
inline constexpr std::size_t code = 7;
inline constexpr std::size_t codeWithoutDevice = 8; ///< without the letter that is no operand's
} // namespace macro_argument

/// What the template language has worked through in one build, in characters. A template or a
/// program from a stranger can ask for more than anyone waits for, in a few lines.
class TemplateWork {
public:
    /// More is to be done. False: it is too much.
    bool add(qint64 characters) { return (m_done += characters) <= most; }

private:
    static constexpr qint64 most = 300'000'000;
    qint64 m_done = 0;
};

/// What the code takes in the place of an operand that the sheet shows: by its row and index.
using OperandNames = QHash<std::pair<int, int>, QString>;

/// What the build tells of I2C transfers: the rows of blocks, with the flag of the end or the wish.
struct TransferFaults {
    QMap<int, QString> sharedEnds;    ///< for which the flag tells any end
    QMap<int, QString> doubtfulEnds;  ///< that may mean another transfer than the build thinks
    QMap<int, QString> doubledWishes; ///< that find the bus free again before the wish is cleared
    QMap<int, QString> missedEnds;    ///< that work in one turn, when it is too early for the flag
    QList<int> lostWishes;            ///< that ask once, while another may have the bus
};

/// Worked out by every compile; tracing and value editing read it afterwards.
struct Prepared {
    AliasTable aliases;
    QHash<QString, NamedThing> things; ///< see thingNamed()
    TaskGroups tasks;
    TraceMap trace;
    QList<int> replacedResults; ///< rows of blocks that take another one than the sheet shows
    OperandNames ownEnds;       ///< bits of single I2C transfers, in the place of their flag
    TransferFaults transferFaults;
    QStringList cutDevices; ///< texts of devices that ended at an empty line, with code behind it
    QString Estados;        ///< places of the states in the image, for tracing
    QString Interrupciones;
    QString Errorconfigura; ///< the first thing that keeps the build from being a success
    int faultyRoutine = 0;  ///< where it stands in the user's assembler routines, from 1
    TemplateWork templateWork;
    MacroArguments Argumentosmacro;  ///< of the macro that the template server read last
    QHash<QString, QString> figures; ///< of the services, for the template: see ServicePlan
    int Label = 0; ///< number that the local labels of the block in work are made from

    /// Worked out when a chip's defaults are read: the devices that the project tree shows, by
    /// their names in the chip library, "TECLADO".
    QSet<QString> presentDevices;

    /// The build goes on, but its result is an error: this one, unless there was one before.
    void fail(const QString &text, int placeInRoutines = 0) {
        if (!Errorconfigura.isEmpty())
            return;
        Errorconfigura = text;
        faultyRoutine = placeInRoutines;
    }
};
