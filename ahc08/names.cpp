#include "ahc08/names.h"

namespace ahc08 {

void Names::startPass() {
    ++m_pass;
    m_settled = true;
}

bool Names::define(std::string_view name, const Value &value, std::size_t line) {
    const auto [entry, isNew] = m_names.try_emplace(name);
    Name &known = entry->second;
    if (known.pass == m_pass)
        return false;
    if (isNew || known.value.number != value.number || known.value.defined != value.defined) {
        m_settled = false;
        m_lastChange = line;
    }
    known = {value, line, m_pass};
    return true;
}

Value Names::valueOf(std::string_view name) const {
    const auto entry = m_names.find(name);
    if (entry == m_names.end())
        return {.known = false, .defined = false};
    Value value = entry->second.value;
    value.known = value.known && entry->second.pass == m_pass;
    return value;
}

} // namespace ahc08
