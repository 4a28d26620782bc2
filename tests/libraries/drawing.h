#pragma once

#include "model/program/rows.h"
#include "platform/text.h"

#include <QStringList>

/// A block as it stands on a sheet.
struct DrawnBlock {
    QString code; ///< its instruction code without the "N" at the end
    QStringList operands = {};
    int level = level::first;
    bool switchedOff = false;
};
using Drawing = QList<DrawnBlock>;

/// "GTFKB F1, 5, BIT + STBB BIT, B2; MKKF 7, F3": ";" begins a line of blocks, "+" goes on with it,
/// and "~" in front switches a block off. BIT, DATO and TRUE are short for the names that blocks
/// have at first, A, X, H and C for the registers and the carry, and ITEM for that of a selection.
Drawing drawingOf(const QString &text);
QString textOf(const Drawing &drawing);

namespace drawn {
inline const QString bit = u"[[ BIT ]]"_s, data = u"[[ DATO ]]"_s, always = u"[VERDADERO]"_s,
                     a = u"[[A]].[_ACUMULADOR_]"_s, x = u"[[X]].[_INDICE_BAJO_]"_s,
                     h = u"[[H]].[_INDICE_ALTO_]"_s, carry = u"[[C]] [_ACARREO_]"_s,
                     item = u"[_[ ITEM 00 ]_]"_s;
} // namespace drawn
