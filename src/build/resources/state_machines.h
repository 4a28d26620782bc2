#pragma once

#include "model/configuration/grid_page.h"
#include "model/configuration/sistema61.h"

/// The states of the eight sequences travel in the configuration table while a program is stored.
void packStates(Sistema61 &sistema);
void unpackStates(Sistema61 &sistema);

/// Takes out the states that belong to no sequence, then packs.
void tidyStates(Sistema61 &sistema);

/// The sequence from whose first state those of this one are counted: the one that it continues, or
/// itself.
int countingSequence(const Sistema61 &sistema, int sequence);

/// The bits that are 1 in a state's first turn, and from the change of state to the end of its last
/// one: "[INICIO_MOTOR]", "[FINAL_MOTOR]". None: there is no such sequence.
QStringList stateFlagsOf(const Sistema61 &sistema, int sequence);
/// The register of its present state, "[ESTADO_MOTOR]".
QString stateRegisterOf(const Sistema61 &sistema, int sequence);

/// The letter of the form that a sequence's states have: I, R, S or C.
QChar stateFormOf(const Sistema61 &sistema, int sequence);
/// In the others a state does not know when it begins or ends.
constexpr bool hasStateFlags(QChar form) {
    return form == u'I' || form == u'R';
}
/// The register of the present state has its number. In the others it tells where its code is.
constexpr bool countsStates(QChar form) {
    return form == u'I';
}
/// The register of the present state has two bytes.
constexpr bool hasLongStates(QChar form) {
    return form == u'R' || form == u'S';
}

/// Gives every sequence a form letter for its state table.
void completeStateForms(Sistema61 &sistema);
/// The same, with "N" for the sequences that do not exist, and for no other.
void markMissingSequences(Sistema61 &sistema);

/// What the chip template reads of each sequence.
void fillStateTemplateCells(Sistema61 &sistema);

// The grid shows the sequences on two pages: "C2" has their names among the settings of the tasks,
// "C3" their names and states.

/// Looks at the name that is being typed for a sequence: one that is in use keeps its name when it
/// would be left without.
void checkSequenceName(Sistema61 &sistema, GridPage &page);

void showSequenceNames(const Sistema61 &sistema, GridPage &page); ///< on "C3"
void showSequences(const Sistema61 &sistema, GridPage &page);     ///< names and last row of "C3"
/// Takes the last row of "C3" over, after the states were tidied and packed.
void storeSequences(Sistema61 &sistema, const GridPage &page);
