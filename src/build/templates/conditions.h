#pragma once

#include "build/templates/expression.h"

#include <QList>
#include <QStringView>

#include <functional>

/// Follows the lines ";IF expression", ";ELSE" and ";ENDIF" of a library. A ";ELSE" without an
/// ";IF" takes out what follows up to the next ";ENDIF".
class Conditions {
public:
    /// Whether the lines that follow are taken.
    bool hold() const { return m_failing == 0; }
    int open() const { return int(m_fails.size()); }

    /// Obeys the line; false for any other one. What stands in a part that is left out is not
    /// evaluated.
    bool obey(BuildContext &context, QStringView line, WrittenBy author = WrittenBy::Template);
    /// The same where something else than an expression may stand behind ";IF".
    bool obey(QStringView line, const std::function<bool(const QString &)> &holds);

private:
    void flipInnermost();
    void close();

    QList<bool> m_fails; ///< one for each open level
    int m_failing = 0;   ///< how many of them fail
};
