#include "build/templates/traced_bytes.h"

#include "platform/numbers.h"

#include <algorithm>

namespace {

constexpr qsizetype labelLength = 6;

/// Place and look of a byte in the traced frame, and the name that the user knows it by.
QString entry(int slot, int kind, const QString &name, const QString &line) {
    return u"||"_s + zeroPadded(slot, 2) + zeroPadded(kind, 2) + u"=["_s + name + u"]//"_s
           + line.left(labelLength);
}

/// A byte of a port: its label begins with the group of its prefix, the letters behind it name the
/// port.
constexpr struct {
    QStringView group;
    Cell prefix;
    bool bothLetters; ///< the fourth character of the label belongs to the name, too
} portBytes[] = {
    {u"ENT", cell::inputPrefix, true},
    {u"FLA", cell::risingPrefix, true},
    {u"FLD", cell::fallingPrefix, true},
    {u"SAL", cell::outputPrefix, false},
};

void recordPort(const Sistema61 &sistema, const QString &line, TraceMap &trace) {
    constexpr int byteKind = 9;
    for (const auto &byte : portBytes) {
        if (!line.startsWith(byte.group))
            continue;
        QString name = sistema[byte.prefix];
        if (byte.bothLetters)
            name += u'_' + mid(line, 4, 1);
        name += u'_' + mid(line, 5, 1);
        trace.text += entry(trace.count, byteKind, name, line);
    }
}

/// How the tracer shows a state: by the form of its sequence.
int stateKind(const Sistema61 &sistema, int sequence) {
    constexpr int firstKind = 12;
    constexpr QStringView forms = u"IRSC";
    const QString &form = sistema[stateTableFormOf(sequence)];
    return firstKind + (form.isEmpty() ? 0 : std::max(0, int(forms.indexOf(form.front()))));
}

/// "ESTD3_" is the state of the sequence 3; other letters are registers beside it. A sequence that
/// the next one continues has no bytes of its own: its label stands in front of the other's byte.
void recordState(const Sistema61 &sistema, QString &line, TraceMap &trace) {
    const int sequence = wholeNumber(mid(line, 5, 1));
    const bool isState = mid(line, 4, 1) == u"D";
    const int slot = trace.count;
    if (sistema.Enlace(sequence) == 1) {
        --trace.count;
        line = isState ? line.left(labelLength + 1) : u"ESTX"_s + decimal(sequence) + u"_:"_s;
    }
    if (isState)
        trace.text +=
            entry(slot, stateKind(sistema, sequence), sistema[sequenceNameCell(sequence)], line);
}

} // namespace

void recordTracedByte(BuildContext &context, QString &line) {
    constexpr QStringView mark = u"\tTZ.B\t1", reservation = u"\tDS.B\t1";
    const qsizetype found = line.indexOf(mark);
    if (found < 0 || line.startsWith(u';'))
        return;
    line.replace(found, mark.size(), reservation.data(), reservation.size());
    TraceMap &trace = context.prepared.trace;
    ++trace.count;
    if (line.startsWith(u"EST"))
        recordState(context.sistema, line, trace);
    else
        recordPort(context.sistema, line, trace);
}
