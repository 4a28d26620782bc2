#pragma once

#include "build/resources/alias_table.h"
#include "model/configuration/sistema61.h"

// Names that the user gives to memory and to parts of the program, and the labels that the
// generated program has for them. An empty name ends its list.

void addStateBackupNames(const Sistema61 &sistema, AliasTable &aliases);
void addDisplayNames(const Sistema61 &sistema, AliasTable &aliases);
/// State register of each sequence, with its start and end bits.
void addSequenceRegisterNames(const Sistema61 &sistema, AliasTable &aliases);
void addFlashVectorNames(const Sistema61 &sistema, AliasTable &aliases);
void addVariableNames(const Sistema61 &sistema, AliasTable &aliases);
/// Bits of variables, which must have their names by then.
void addFlagNames(const Sistema61 &sistema, AliasTable &aliases);
void addRomTableNames(const Sistema61 &sistema, AliasTable &aliases);
/// "[MOTOR]" is number and form of a sequence.
void addSequenceNames(const Sistema61 &sistema, AliasTable &aliases);
/// States of the sequences, which must have their names by then.
void addStateNames(const Sistema61 &sistema, AliasTable &aliases);
void addRoutineNames(const Sistema61 &sistema, AliasTable &aliases);
void addModuleNames(const Sistema61 &sistema, AliasTable &aliases);
void addDefinitionNames(const Sistema61 &sistema, AliasTable &aliases);
void addConstantNames(const Sistema61 &sistema, AliasTable &aliases);
void addRamVectorNames(const Sistema61 &sistema, AliasTable &aliases);

/// What numbers can be worked out from: constants, and arrays with their lengths.
void addValueNames(const Sistema61 &sistema, AliasTable &aliases);
/// "3,OP(FILAS) + (MARGEN)": as numbers. What comes to none stays as it is written.
QString valuesAsNumbers(const AliasTable &aliases, const QString &values);
