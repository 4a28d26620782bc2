#include "build/templates/conditions.h"

bool Conditions::obey(BuildContext &context, QStringView line, WrittenBy author) {
    return obey(line, [&](const QString &expression) {
        return Evaluacion(context, expression, author).holds();
    });
}

bool Conditions::obey(QStringView line, const std::function<bool(const QString &)> &holds) {
    constexpr QStringView opening = u";IF";
    if (line.startsWith(opening)) {
        const bool evaluated = hold();
        m_fails.append(false);
        if (evaluated && !holds(line.sliced(opening.size()).toString()))
            flipInnermost();
    } else if (line.startsWith(u";ELSE")) {
        if (m_fails.isEmpty())
            m_fails.append(false);
        flipInnermost();
    } else if (line.startsWith(u";ENDIF")) {
        close();
    } else {
        return false;
    }
    return true;
}

void Conditions::flipInnermost() {
    bool &fails = m_fails.last();
    fails = !fails;
    m_failing += fails ? 1 : -1;
}

void Conditions::close() {
    if (!m_fails.isEmpty() && m_fails.takeLast())
        --m_failing;
}
