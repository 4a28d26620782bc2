#include "target/trace/traced_range.h"

#include "build/resources/scan_groups.h"

#include <algorithm>

TracedRange::TracedRange(const Sistema61 &sistema, const TraceMap &map)
    : m_variables(tracedVariables(map)) {
    const QString firstName = trim(sistema[cell::firstTraced]);
    if (const TracedVariable *first = named(firstName))
        m_variables.remove(0, first - m_variables.constData());
    else if (!firstName.isEmpty()) // a compile has failed before it came to that one
        m_variables.clear();
    const QString lastName = trim(sistema[cell::lastTraced]);
    if (const TracedVariable *last = named(lastName))
        m_variables.resize(last - m_variables.constData() + 1);
    else if (lastName.isEmpty() && !m_variables.isEmpty())
        m_variables.resize(1);
}

QStringList TracedRange::names() const {
    QStringList names;
    for (const TracedVariable &variable : m_variables)
        names += variable.name;
    return names;
}

const TracedVariable *TracedRange::named(const QString &name) const {
    const auto found = std::ranges::find(m_variables, name, &TracedVariable::name);
    return found == m_variables.end() ? nullptr : &*found;
}

const TracedVariable *TracedRange::labelled(const QString &source) const {
    const auto found = std::ranges::find(m_variables, source, &TracedVariable::source);
    return found == m_variables.end() ? nullptr : &*found;
}

int TracedRange::offsetOf(const TracedVariable &variable) const {
    return variable.slot - m_variables.first().slot;
}

bool isTraceConfigured(const Sistema61 &sistema) {
    return !ofAllGroups(sistema, group::tracing).isEmpty();
}
