#pragma once

#include "build/resources/prepared.h"
#include "model/configuration/grid_page.h"
#include "model/configuration/sistema61.h"

#include <QList>

/// An entry of the trace map: "||0209=TOTAL//DAT01_" is the byte 2 of the longest frame that the
/// target can send.
struct TracedVariable {
    int slot = 0; ///< of its first byte, from 1 on; the map has its last two digits only
    int kind = 0; ///< how it is shown: 1 to 8 a bit, 9 a byte, 10 and 11 two, 12 to 15 a state
    QString name, source;
};
QList<TracedVariable> tracedVariables(const TraceMap &trace);

/// Adds the user's variables to the trace map after a successful compile, then works out the frame.
void completeTraceMap(Sistema61 &sistema, TraceMap &trace);

/// Works out the length of the frame that is traced, from the names of its first and its last
/// variable, which is sent whole. Names that cannot be traced are taken out of the configuration; a
/// map without variables says so from then on.
void Evaluatrazado(Sistema61 &sistema, TraceMap &trace);
/// The same for the names on page "C1" of the grid.
void Evaluatrazado(Sistema61 &sistema, TraceMap &trace, GridPage &page);
