#include "build/codegen/routine_index.h"

namespace {

constexpr qsizetype keyLength = 11; ///< nine characters in brackets
constexpr QStringView endLine = u"\r\n'*************";

} // namespace

void RoutineIndex::read(const QString &section) {
    if (section == m_section)
        return;
    m_section = section;
    m_keys.clear();
    const QStringView text = m_section;
    for (qsizetype at = text.indexOf(u'['); at >= 0; at = text.indexOf(u'[', at + 1)) {
        if (at + keyLength > text.size())
            break;
        const QStringView key = text.sliced(at, keyLength);
        if (key.endsWith(u']') && !m_keys.contains(key))
            m_keys.insert(key, at);
    }
}

std::optional<RoutineIndex::Routine> RoutineIndex::find(const QString &key) const {
    const auto found = m_keys.constFind(key);
    if (found == m_keys.constEnd())
        return {};
    const QStringView text = m_section;
    const qsizetype at = *found;
    const qsizetype keyLineEnd = text.indexOf(u"\r\n", at);
    const qsizetype end = keyLineEnd < 0 ? -1 : text.indexOf(endLine, keyLineEnd);
    if (end < 0)
        return {};
    Routine routine;
    if (at >= 2)
        routine.outputs = {text[at - 2], text[at - 1]};
    if (end > keyLineEnd)
        routine.body = text.sliced(keyLineEnd + 2, end - keyLineEnd - 2);
    return routine;
}
