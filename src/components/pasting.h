#pragma once

#include "components/archivocomponente.h"
#include "project/kept_variables.h"

#include <QSet>

class Prompts;

/// What a record stands for in the program that its component is pasted into.
struct BoundRecord {
    QString text = {};   ///< as blocks and settings name it; of a module, with its registers
    QString suffix = {}; ///< of an input: the group that reads it
};

/// A paste while it goes on.
struct Pasting {
    const Archivocomponente &component;
    ProgramDocument &target;
    Prompts &prompts;

    /// The program as it was. What it has set up there, the paste leaves as it is.
    Sistema61 before = target.sistema;
    Programa61 blocksBefore = target.programa;
    bool keptVariables = keepsVariables(target); ///< through a reset
    /// Where the pins of the component have gone, by their text and board: "PORTD1_D1 1".
    QMap<QString, int> movedPins = {};
    /// By their records, new names for pins that have several. They go where those are that the
    /// program has, once these are known.
    QMap<int, QString> followingPinNames = {};
    /// By the record of a variable that of the one that has to stand behind it.
    QMap<int, int> joined = {};
    /// Where the flags go that have no room in their own byte, by its name.
    QMap<QString, QString> moreFlagBytes = {};
    /// That are new, as the program has other flags in its own: "ALARMAS_2, y no ALARMAS".
    QStringList ownFlagBytes = {};
    /// Constants, by their records, that have got another value from the user.
    QSet<int> givenValues = {};
    /// Whether the settings of a peripheral may be written, once that is known.
    QMap<int, bool> setUp = {};
    /// The user wanted those of a peripheral that the program used with others.
    bool hasReplacedSettings = false;
    /// Peripherals that the component has switched on, with the names that they had before.
    QStringList released = {};
    /// It takes the names that an undone one has left.
    bool takesNamesBack = false;
    /// By number. Until a record is bound, it stands for its own value.
    QMap<int, BoundRecord> Vrvalor = {};
    /// Names that get their cells only later, as routines and states with their blocks.
    QStringList promised = {};
    QStringList leftOut = {};        ///< for want of room
    QStringList namedByDevices = {}; ///< by the text of a device, and the program had it
    QSet<int> filledSheets = {};     ///< segments that have got blocks
    /// Segments that the program has with other blocks than the component, and the record of these.
    QMap<int, int> otherHere = {};
    QStringList otherScans = {}; ///< pins that are not served as in the component
    QStringList heldInputs = {}; ///< and inputs whose outputs do not let go of the pin
    /// The segments where the component's tasks are or will be, by their records.
    QMap<int, int> taskSheets = {};
    /// How many working lines of the component the tasks of the program had, by segment.
    QMap<int, qsizetype> heldLines = {};
    QStringList inFasterGroup = {}; ///< new tasks, as the program lacks their group
    QStringList inOtherGroup = {};  ///< tasks that had them in another group than the component
    QStringList doubled = {};       ///< tasks with lines that have come once more

    const Registroconfiguracion *record(std::optional<int> number) const;
    QString valueOf(std::optional<int> number) const {
        return Vrvalor.value(number.value_or(0)).text;
    }
    /// The record's field, or where it has none the value of the record that it refers to.
    QString datum(const Registroconfiguracion &record) const;
    /// A constant that is a number of ticks of a clock: "25....[1 SEG.] / 3".
    bool isTime(const Registroconfiguracion &record) const;
    /// For what the user gives no name.
    QString defaultName(const Registroconfiguracion &record) const;

    /// What the user types, in capitals; `proposal` when he types nothing.
    QString ask(const QString &prompt, const QString &proposal) const;
};

/// What a question calls a record.
QString descriptionOf(const Registroconfiguracion &record);

/// With the numbers that formats have here. A component names them as tables by the places of their
/// records.
QString withFormatsHere(const Pasting &paste, const QString &text);

/// An operand of a pasted row, with its reference replaced by what that is bound to.
QString Resuelvereferencia(const Pasting &paste, const QString &operand);
