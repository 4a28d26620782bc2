#include "linked_conditions.h"

#include "platform/text.h"

namespace {

constexpr int mostConditions = 5;

enum class Link { And, Or };

/// How each condition is linked to the result of those before it; the first two share theirs.
using Links = QList<Link>;

/// The first condition from a place on that can still change a result: "and" changes what is true,
/// "or" what is false. Behind the last one there is none.
qsizetype decidedBy(const Links &links, qsizetype from, Link link) {
    const qsizetype found = links.indexOf(link, from);
    return found < 0 ? links.size() : found;
}

/// Each condition is tested only where it can change the result. Labels are the numbers of the
/// conditions; what the structure holds has the number behind the last one.
QStringList bodyOf(const Links &links) {
    QStringList body;
    bool opened = false;
    const auto leaveTo = [&](qsizetype target, bool structure) {
        if (!structure)
            return QString::number(target + 1);
        return std::exchange(opened, true) ? u"%"_s : u"*"_s; // the first one opens the structure
    };
    for (qsizetype i = 0; i < links.size(); ++i) {
        const QString operand = QString::number(i + 1);
        const bool goesOnWhenTrue = i + 1 == links.size() || links[i + 1] == Link::And;
        const qsizetype target = decidedBy(links, i + 1, goesOnWhenTrue ? Link::Or : Link::And);
        const QString label = leaveTo(target, goesOnWhenTrue && target == links.size());
        if (i > 0)
            body.append(u"<_%1_>:"_s.arg(operand));
        body.append(u"%1(%2,%3): BRCLR <.%2.>,<_%3_>"_s.arg(goesOnWhenTrue ? u"HAB"_s : u"NHA"_s,
                                                            operand, label));
    }
    body.append(u"<_%1_>:"_s.arg(links.size() + 1));
    return body;
}

} // namespace

QList<LinkedConditions> linkedConditions() {
    QList<LinkedConditions> all;
    for (int conditions = 2; conditions <= mostConditions; ++conditions)
        for (int choice = 0; choice < 1 << (conditions - 1); ++choice) {
            Links links;
            QString codes = u"IF"_s;
            for (int i = 0; i < conditions; ++i) {
                const bool isOr = choice >> std::max(i - 1, 0) & 1;
                links.append(isOr ? Link::Or : Link::And);
                codes += isOr ? u"[bc]"_s : u"[BC]"_s;
            }
            all.append({codes + u'A', bodyOf(links)});
        }
    return all;
}
