#pragma once

#include "components/pasting.h"
#include "model/configuration/symbol_areas.h"

// Whether the name that a component brings is free in the program.

/// The list in which names of this kind are declared, if it is one of those.
std::optional<SymbolArea> areaOfKind(const QString &kind);

/// The sequence with this name, whichever suffix it has.
std::optional<int> findSequenceNamed(const Sistema61 &sistema, const QString &name);
/// The sequence that the record of a state or of a prefix belongs to.
std::optional<int> sequenceOfRecord(const Pasting &paste, const Registroconfiguracion &record);
/// The place in its sequence of the state with this name, whichever suffix it has.
std::optional<int> findStateNamed(const Sistema61 &sistema, int sequence, const QString &name);

/// What the program has under a name is as large as the component needs it, a time when that is
/// one, and in the place of a level neither an edge nor one that is turned round. Blocks that work
/// on a longer variable would write over the one behind it, and those that go on into that need it
/// to be there.
bool canStandFor(const Pasting &paste, const Registroconfiguracion &record, const QString &name);

/// The program has this name already, for a thing of the record's kind that can stand for it.
bool hasOfKind(const Pasting &paste, const Registroconfiguracion &record, const QString &name);

/// A value of a table, with the name that it has here when it is a state of the component.
QString stateHere(const Pasting &paste, const QString &value);

/// What the program has as the value of a constant, a definition, a table or data in the flash of
/// this name, or as its pin, and the component has otherwise: "5, y en el Componente 20". Empty:
/// both have the same.
QString otherValue(const Pasting &paste, const Registroconfiguracion &record, const QString &name);

/// How blocks may have a name that the user gives, whatever it is.
QStringList operandsOfName(const QString &name);
/// One of these operands is what the record names.
bool isNamedAmong(const QStringList &operands, const Registroconfiguracion &record);

/// What is proposed for a record. Each copy of a component gets names of its own: `first`, and when
/// that is taken "FIRST_2".
QString freeName(const Pasting &paste, const Registroconfiguracion &record, const QString &first);

/// The text of a device in the component speaks of the record by this name, its own. It keeps it,
/// as a program has each device only once.
bool isNamedByDevice(const Pasting &paste, const Registroconfiguracion &record,
                     const QString &name);

/// The name for a record: one that is free, or one of its kind that the user wants to share. He is
/// asked until it is, but for what a device names.
QString Verificaoperando(const Pasting &paste, const Registroconfiguracion &record,
                         const QString &wanted);
