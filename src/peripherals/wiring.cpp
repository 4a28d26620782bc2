#include "peripherals/wiring.h"

#include "platform/numbers.h"
#include "tasks/tareabarrido.h"

#include <QRegularExpression>

QString pinText(const QString &pin) {
    return pin.isEmpty() ? QString() : u"PORT%1_%1"_s.arg(pin);
}

QString pinOfText(const QString &text) {
    static const QRegularExpression pin(u"[A-Z][0-9]$"_s);
    return pin.match(text).captured();
}

bool isNegatedLogic(const QString &text) {
    return wholeNumber(text) % 2 == 0;
}

QString logicText(bool negated) {
    return negated ? u"0"_s : u"1"_s;
}

void markOnlyGroup(Sistema61 &sistema, int resource, int group, const QString &mark) {
    for (const int each : {fastGroup, normalGroup, slowGroup})
        sistema.Interfaz(resource, groupRow(each), each == group ? mark : QString());
}
