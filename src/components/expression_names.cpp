#include "components/expression_names.h"

#include "platform/text.h"

#include <QRegularExpression>

namespace {

bool calculatesConstants(const QString &operand) {
    return QStringList{u"OP("_s, u"SP("_s, u"HI("_s, u"LW("_s}.contains(left(operand, 3));
}

} // namespace

bool isExpression(const QString &operand) {
    return (operand.startsWith(u'{') && operand.contains(u"{:")) || calculatesConstants(operand);
}

QString withOperands(const QString &value, const std::function<QString(const QString &)> &change) {
    if (const qsizetype start = enclosureLength(value); start > 0)
        return value.first(start) + change(value.sliced(start).chopped(1)) + u']';
    if (!isExpression(value))
        return change(value);
    static const QRegularExpression symbols(uR"((?<=\{:).+?(?=:\}))"_s),
        constants(uR"(\([^()]+\))"_s);
    const QRegularExpression &operands = calculatesConstants(value) ? constants : symbols;
    QString changed;
    qsizetype done = 0;
    for (const QRegularExpressionMatch &match : operands.globalMatch(value)) {
        changed += value.sliced(done, match.capturedStart() - done) + change(match.captured());
        done = match.capturedEnd();
    }
    return changed + value.sliced(done);
}

qsizetype enclosureLength(const QString &operand) {
    const QString start = left(operand, 3);
    const bool encloses = QStringList{u"LV["_s, u"MK["_s, u"LB["_s}.contains(start);
    return encloses && operand.endsWith(u']') ? start.size() : 0;
}

QStringList namesIn(const QString &value) {
    QStringList names;
    withOperands(value, [&](const QString &name) {
        names += name;
        return name;
    });
    return names;
}
