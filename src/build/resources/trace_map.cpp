#include "build/resources/trace_map.h"

#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

const QString entrySeparator = u"||"_s;
const QString userVariable = u"DAT"_s; ///< "DAT1F_" is the label of variable 31

/// The cell of a variable: "2: TOTAL".
QString variable(const Sistema61 &sistema, int index) {
    return sistema.Interfaz(index % listLength, row::ramVariables + index / listLength);
}

int variableLength(const QString &variable) {
    const bool hasLength = Longvariables::presenta(variable) != variable;
    return hasLength ? std::max(1, wholeNumber(variable)) : 1;
}

/// TOTAL is a word with TOTAL_BAJO behind it, and only both have its value.
QString lastByteOf(const Sistema61 &sistema, const QString &name) {
    const auto entry = findSymbol(sistema, SymbolArea::Variables, name);
    const int bytes = entry ? separateBytes(sistema, *entry) : 1;
    return Longvariables::separadas(name, bytes).last();
}

/// Answers the length of the frame and corrects the names.
int resolveFrame(const Sistema61 &sistema, TraceMap &trace, QString &first, QString &last) {
    const QList<TracedVariable> traced = tracedVariables(trace);
    if (traced.isEmpty()) {
        trace = {.text = u"X"_s};
        first = last = QString();
        return 0;
    }
    const auto place = [&traced](const QString &name) {
        return std::find_if(traced.begin(), traced.end(),
                            [&name](const TracedVariable &entry) { return entry.name == name; });
    };
    auto begin = place(first), end = place(last);
    if (begin == traced.end()) {
        first.clear();
        begin = traced.begin();
    }
    if (end == traced.end()) {
        last.clear();
        end = begin;
    } else if (end < begin) {
        last = first;
        end = begin;
    }
    if (const auto lowest = place(lastByteOf(sistema, end->name));
        lowest != end && lowest != traced.end()) {
        end = lowest;
        last = end->name;
    }
    const auto next = std::find_if(
        end, traced.end(), [&end](const TracedVariable &entry) { return entry.slot > end->slot; });
    return (next == traced.end() ? trace.count + 1 : next->slot) - begin->slot;
}

} // namespace

QList<TracedVariable> tracedVariables(const TraceMap &trace) {
    constexpr int numberLength = 2, slotsPerTurn = 100;
    constexpr int headLength = 2 * numberLength + 1; // "0209="
    constexpr QStringView nameEnd = u"//";

    QList<TracedVariable> variables;
    int turn = 0, slot = 0;
    for (const QString &entry : trace.text.split(entrySeparator, Qt::SkipEmptyParts)) {
        const qsizetype end = entry.indexOf(nameEnd, headLength);
        if (end < 0)
            continue;
        const int digits = wholeNumber(entry.first(numberLength));
        if (digits < slot)
            turn += slotsPerTurn;
        slot = digits;
        variables.append({turn + slot, wholeNumber(entry.sliced(numberLength, numberLength)),
                          entry.sliced(headLength, end - headLength),
                          entry.sliced(end + nameEnd.size())});
    }
    return variables;
}

void completeTraceMap(Sistema61 &sistema, TraceMap &trace) {
    constexpr int variableCount = 64, numberLength = 2;
    for (int i = 0; i < variableCount; ++i) {
        const QString &text = variable(sistema, i);
        const QString name = Longvariables::presenta(text);
        if (name.isEmpty())
            break;
        trace.text += entrySeparator + zeroPadded(trace.count + 1, numberLength) + u"09="_s + name
                      + u"//"_s + userVariable + hexadecimal(i, numberLength) + u'_';
        trace.count += variableLength(text);
    }
    trace.text += entrySeparator;
    Evaluatrazado(sistema, trace);
}

void Evaluatrazado(Sistema61 &sistema, TraceMap &trace) {
    QString first = trim(sistema[cell::firstTraced]), last = trim(sistema[cell::lastTraced]);
    sistema.set(cell::tracedBytes, decimal(resolveFrame(sistema, trace, first, last)));
    sistema.set(cell::firstTraced, first);
    sistema.set(cell::lastTraced, last);
}

void Evaluatrazado(Sistema61 &sistema, TraceMap &trace, GridPage &page) {
    constexpr int row = 1, firstColumn = 1, lastColumn = 2;
    QString first = trim(page.text(row, firstColumn)), last = trim(page.text(row, lastColumn));
    sistema.set(cell::tracedBytes, decimal(resolveFrame(sistema, trace, first, last)));
    page.set(row, firstColumn, first);
    page.set(row, lastColumn, last);
}
