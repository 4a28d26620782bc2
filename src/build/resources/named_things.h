#pragma once

#include <QHash>
#include <QList>
#include <QString>

struct FlashArray;
struct Prepared;
class Sistema61;

// The one place that knows the kind and the size of every name.

enum class Thing {
    Unknown, ///< the user's assembly may know it
    Bit,
    Number, ///< a constant, or an address
    Byte,   ///< of the system, in the RAM or in a register of the chip
    Variable,
    Vector, ///< or a buffer of the system
    Array,  ///< of the flash
    Table,  ///< or a text, in the flash
    Routine,
    Module,
    Sequence,
    State
};

/// What a name stands for.
struct NamedThing {
    Thing thing = Thing::Unknown;
    int bytes = 0; ///< 0: nobody can tell
    int room = 0;  ///< with its lower bytes, where those are variables of their own
};

/// The things that the user has named. `arrays` are those of the flash.
QHash<QString, NamedThing> thingsOf(const Sistema61 &sistema, const QList<FlashArray> &arrays);

/// A name as an operand has it: "TOTAL", "(TOPE)", "[MOTOR]".
NamedThing thingNamed(const Prepared &prepared, const QString &name);

/// Values can be kept there.
constexpr bool isInRam(Thing thing) {
    return thing == Thing::Byte || thing == Thing::Variable || thing == Thing::Vector;
}
/// No block can store there.
constexpr bool isInFlash(Thing thing) {
    return thing == Thing::Array || thing == Thing::Table;
}
