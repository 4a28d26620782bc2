#pragma once

#include "model/configuration/cells.h"
#include "platform/text.h"

#include <QStringList>

#include <functional>
#include <map>
#include <type_traits>

class Sistema61;

/// What a control shows, and where its edits go: a member of the dialog, or any value with a
/// function that takes the new one.
template<class Value>
struct Bound {
    Bound(Value &member) : value(member), write([&member](const Value &to) { member = to; }) {}
    Bound(Value shown, std::function<void(const Value &)> take)
        : value(std::move(shown)), write(std::move(take)) {}
    /// An enumerator counts as its number.
    template<class Enum>
    requires(std::is_enum_v<Enum> &&std::is_same_v<Value, int>) Bound(Enum &member)
        : value(int(member)), write([&member](int to) { member = Enum(to); }) {}

    Value value;
    std::function<void(const Value &)> write;
};

// Controls on a text in the form in which a cell holds it. The text takes that form at once, so
// that what is stored is what was shown, also when the user left it alone.

/// Ticked when the text is `on`.
Bound<bool> asFlag(QString &text, const QString &on = u"1"_s, const QString &off = u"0"_s);
/// Its leading number, followed by `suffix`.
Bound<int> asNumber(QString &text, const QString &suffix = {});

/// The item that a stored text means: a number below the count of items is a position, even when an
/// item has that text, and -1 is none. Any other text stays.
QString storedItem(const QStringList &items, const QString &text);

/// Cells of the configuration while a dialog edits them: each is read when it is first asked for.
class CellDraft {
public:
    explicit CellDraft(Sistema61 &sistema) : m_sistema(sistema) {}

    QString &operator[](Cell place);
    void store() const; ///< all that were asked for
    void forget() { m_texts.clear(); }

private:
    Sistema61 &m_sistema;
    std::map<std::pair<int, int>, QString> m_texts; ///< whose entries never move
};
