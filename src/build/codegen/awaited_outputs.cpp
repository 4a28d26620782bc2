#include "build/codegen/awaited_outputs.h"

#include "build/codegen/program_flow.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

/// The row of the first scan group that writes an output, "3,SALEB_"; 0: the operand is none.
int groupThatWrites(const Sistema61 &sistema, const QString &operand) {
    static const QRegularExpression output(u"^\\d,SALE([A-Z])_$"_s);
    const QString port = output.match(operand).captured(1);
    if (!port.isEmpty())
        for (const int groupRow : scanGroups)
            if (isRunning(sistema, groupRow)
                && sistema.Interfaz(group::outputPorts, groupRow).contains(port))
                return groupRow;
    return 0;
}

/// The slowest group that writes an output of those who name the request, too.
int awaitedBy(const BuildContext &context, const QString &request) {
    const AliasTable &aliases = context.prepared.aliases;
    const ProgramFlow flow = flowOf(context.sistema, context.programa, aliases);
    int awaited = 0;
    for (int segment = 0; segment < segment::count; ++segment) {
        if (flow[std::size_t(segment)] == 0)
            continue;
        const QStringList operands = realOperandsIn(context.programa, aliases, segment);
        if (operands.contains(request))
            for (const QString &operand : operands)
                awaited = std::max(awaited, groupThatWrites(context.sistema, operand));
    }
    return awaited;
}

} // namespace

void markAwaitedOutputs(BuildContext &context) {
    QHash<QString, QString> &figures = context.prepared.figures;
    const auto isOn = [&figures](const QString &figure) { return number(figures[figure]) != 0; };

    int ofSpi = 0;
    if (isOn(u"spiEmulated"_s))
        ofSpi = awaitedBy(context, u"SPBITS_"_s);
    else if (isOn(u"spiMaster"_s) && isOn(u"spiFlag"_s))
        ofSpi = awaitedBy(
            context,
            Aliastoreal(context.prepared.aliases, context.sistema[cell::spiControlFlag]).text);
    // The module begins a turn of its group later anyway, the emulator at once.
    const int served = wholeNumber(figures[u"spiGroup"_s]);
    const bool waits = ofSpi > served || (ofSpi == served && isOn(u"spiEmulated"_s));
    figures[u"spiAwaited"_s] = decimal(waits ? ofSpi : 0);

    const QString count =
        figures[u"nrzOutput"_s].isEmpty() ? QString() : figures[u"nrzSentCount"_s];
    figures[u"nrzAwaited"_s] = decimal(count.isEmpty() ? 0 : awaitedBy(context, count));
}
