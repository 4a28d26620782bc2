#include "build/resources/named_times.h"

#include "build/resources/clocks.h"
#include "build/resources/own_clock.h"
#include "build/resources/timer_plan.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

const QString separatorOfMarks = u" / "_s;

} // namespace

NamedTime NamedTime::in(const QString &operand, const Sistema61 &sistema) {
    const QList<NamedTime> times = namedTimes(sistema);
    const auto found = std::ranges::find(times, operand, &NamedTime::operand);
    return found == times.end() ? NamedTime() : *found;
}

NamedTime NamedTime::parse(const QString &text) {
    const auto [name, seconds] = CountedClock::parse(text);
    return {name, seconds, number(text.sliced(name.size()).section(separatorOfMarks, 1))};
}

QString NamedTime::text() const {
    const QString time = CountedClock{name, seconds}.text();
    return marks == 0 ? time : time + separatorOfMarks + decimal(marks);
}

bool NamedTime::isOtherIn(const Sistema61 &sistema) const {
    const NamedTime own = in(operand(), sistema);
    return !own.name.isEmpty() && !(areAlike(own.seconds, seconds) && areAlike(own.marks, marks));
}

QList<NamedTime> namedTimes(const Sistema61 &sistema) {
    QList<NamedTime> times;
    for (const auto &[name, seconds, clock] : timeBits(sistema)) {
        if (!name.isEmpty())
            times.append({name, seconds});
        if (const QString counter = clock > 1 ? counterOfClock(sistema, clock) : QString();
            !counter.isEmpty())
            times.append({counter, seconds, dividerOfClock(sistema, clock)});
    }
    return times;
}
