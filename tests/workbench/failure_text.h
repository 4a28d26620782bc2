#pragma once

#include "platform/numbers.h"
#include "workbench/build_failure.h"

/// "ERROR A:0012 message". The letter is the place: a block, a routine, a setting, the program.
inline QString failureText(const BuildFailure &failure) {
    const QString start = u"ERROR %1:"_s.arg(QChar(u"ARSM"[int(failure.place)]));
    if (failure.place == BuildFailure::Place::Routine)
        return start + zeroPadded(failure.where, 5) + failure.message;
    return start + zeroPadded(failure.where, 4) + u' ' + failure.message;
}
