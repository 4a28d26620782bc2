#pragma once

#include "platform/text.h"

#include <QList>

class Sistema61;

/// What blocks read by a name and goes with the clocks: the bit of a clock, a pulse, a tick, or the
/// counter of a clock. Another program may have something that takes another time under that name.
struct NamedTime {
    QString name = {};
    double seconds = 0; ///< from one time to the next
    double marks = 0;   ///< that a counter counts down

    /// What an operand such as "[CONTADOR_1 SEG.]" reads. Without a name: no time.
    static NamedTime in(const QString &operand, const Sistema61 &sistema);

    /// "LENTO = 0.5", or "CONTADOR_LENTO = 0.5 / 5".
    static NamedTime parse(const QString &text);
    QString text() const;

    QString operand() const { return u'[' + name + u']'; }
    bool isOtherIn(const Sistema61 &sistema) const;
};

/// Those that run and have a name.
QList<NamedTime> namedTimes(const Sistema61 &sistema);
