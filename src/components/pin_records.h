#pragma once

#include "components/pasting.h"

// The records of a component that name pins.

/// A pin of the component. The parts of each program that it comes from have their own.
QString keyOfPin(const Pasting &paste, const Registroconfiguracion &name);
/// The component's names for the pin of this one, itself among them.
QList<Registroconfiguracion> namesOfItsPin(const Pasting &paste, const Registroconfiguracion &name);

/// Where the name of a pin stands that is an input as the record is, or an output.
std::optional<Cell> findPinName(const Sistema61 &sistema, const Registroconfiguracion &record,
                                const QString &name);

/// The row that has the names of pins like this one.
int namesRowOf(const Registroconfiguracion &record);

/// The program negates the input of this pin, and the component does not, or the other way round.
bool isNegatedOtherwise(const Pasting &paste, const Registroconfiguracion &record, int place);
