#include "dialogs/framework/bound.h"

#include "model/configuration/sistema61.h"
#include "platform/numbers.h"

namespace {

template<class Value>
Bound<Value> writtenBack(const Bound<Value> &bound) {
    bound.write(bound.value);
    return bound;
}

} // namespace

Bound<bool> asFlag(QString &text, const QString &on, const QString &off) {
    return writtenBack<bool>(
        {text == on, [&text, on, off](bool ticked) { text = ticked ? on : off; }});
}

Bound<int> asNumber(QString &text, const QString &suffix) {
    return writtenBack<int>(
        {wholeNumber(text), [&text, suffix](int value) { text = decimal(value) + suffix; }});
}

QString storedItem(const QStringList &items, const QString &text) {
    const bool isPosition = isNumber(text) && number(text) < double(items.size());
    return isPosition ? items.value(wholeNumber(text)) : text;
}

QString &CellDraft::operator[](Cell place) {
    return m_texts.try_emplace({place.cell, place.row}, m_sistema[place]).first->second;
}

void CellDraft::store() const {
    for (const auto &[place, text] : m_texts)
        m_sistema.Interfaz(place.first, place.second, text);
}
