#include "build/templates/conditioning_steps.h"

#include "build/resources/clocks.h"
#include "build/resources/display_plan.h"
#include "build/resources/flash_plan.h"
#include "build/resources/keypad.h"
#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/serial.h"
#include "build/resources/state_machines.h"
#include "build/resources/vectors.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/sequence_links.h"
#include "model/configuration/symbol_areas.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// Gives a cell without content its first value, but no name that something else has by now.
void fill(Sistema61 &sistema, Cell place, const QString &value) {
    if (sistema[place].isEmpty() && !isTakenFor(sistema, place, value))
        sistema.set(place, value);
}

void replaceAbove(Sistema61 &sistema, Cell place, int most, const QString &value) {
    if (number(sistema[place]) > most)
        sistema.set(place, value);
}

void replaceBelow(Sistema61 &sistema, Cell place, int least, const QString &value) {
    if (number(sistema[place]) < least)
        sistema.set(place, value);
}

/// Frequency of the slowest scan group that does something; `otherwise` when none does.
template<typename Condition>
QString slowestFrequency(const Sistema61 &sistema, Condition does, const QString &otherwise) {
    const auto row = std::find_if(std::rbegin(scanGroups), std::rend(scanGroups), does);
    return row == std::rend(scanGroups) ? otherwise : sistema.Interfaz(group::frequency, *row);
}

/// Number 1 to 3 of the first scan group that serves a communication port; empty: none.
QString servingGroup(const Sistema61 &sistema, QChar port) {
    for (int i = 0; i < int(std::size(scanGroups)); ++i)
        if (sistema.Interfaz(group::communication, scanGroups[i]).contains(port))
            return decimal(i + 1);
    return {};
}

} // namespace

void settleChip(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    sistema.set(cell::chipLibrary, context.libraries.Mculib());
    if (sistema[cell::chipDefinition] == u"MOR_")
        sistema.set(cell::firstDefinition, sistema[cell::chipDefinition]);

    replaceAbove(sistema, cell::startDelay, 10000, u"10000"_s);

    const QString interruptMark = u"_IRQ"_s;
    const QString lock = sistema[cell::flashLock];
    if (sistema[cell::chipOptions].isEmpty() && lock.endsWith(interruptMark))
        sistema.set(cell::flashLock, lock.chopped(interruptMark.size()));
}

void settleEnvironment(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    sistema.set(cell::programmerType, context.board.label);
    fill(sistema, cell::modemSignals, u"D,R"_s);
    replaceBelow(sistema, cell::firmwareType, 2, u"1 Firmware Externo"_s);
    replaceBelow(sistema, cell::bootloaderRate, 9600, u"9600"_s);
    sistema.set(cell::bootloaderLinkRate, decimal(number(sistema[cell::bootloaderRate])));
    if (number(sistema[cell::onlineProgramming]) == 0)
        context.options.bootloader = false;
}

bool settleClocks(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    replaceAbove(sistema, cell::busDivider, 100, u"4"_s);
    if (!Calculafrecuencias(sistema, context.prompts))
        return false;
    Calculatbm(sistema, sistema.Interfaz(timer::timeBase, row::timers));
    fill(sistema, cell::firstClock, u"PERIODO_TAREA"_s);
    return true;
}

void settleFlash(Sistema61 &sistema) {
    constexpr int modeCodes = 8; // the last two stand for none
    const QString &allowed = sistema[cell::flashModes];
    const int last = wholeNumber(right(allowed, 1)) % modeCodes;
    bool usesBios = false;
    for (const int row : scanGroups) {
        QString mode = trim(sistema.Interfaz(group::flash, row));
        if (number(mode) > 0 && !allowed.contains(mode.front()))
            mode = flashModeNames.value(last);
        sistema.Interfaz(group::flash, row, mode);
        usesBios = usesBios || number(mode) > 1;
    }
    if (allowed == u"1,2,3,4,5" && !ofAllGroups(sistema, group::flash).isEmpty())
        replaceBelow(sistema, cell::ramOffset, 12, u"12"_s);
    if (usesBios)
        replaceBelow(sistema, cell::flashWriteCycles, 4, u"4"_s);
}

void settleVectors(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    for (int entry = 0; entry < Capacidadsimbolos(SymbolArea::Vectors); ++entry) {
        const auto [name, length] = symbolAt(sistema, SymbolArea::Vectors, entry);
        const std::optional<int> bytes = trim(length).isEmpty() ? 1 : bytesOfLength(length);
        if (!name.isEmpty() && bytes) // who cannot be understood is refused later
            setSymbol(sistema, SymbolArea::Vectors, entry, {name, decimal(std::max(1, *bytes))});
    }
    Organizavectores(sistema, context.prepared);
}

void settleCommunication(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    // The serial port belongs to one group, the fastest that asks for it.
    bool taken = false;
    for (const int row : scanGroups) {
        if (taken)
            sistema.Interfaz(group::serialPort, row, {});
        taken = taken || !sistema.Interfaz(group::serialPort, row).isEmpty();
    }
    sistema.set(cell::serialGroups, ofAllGroups(sistema, group::serialPort));
    Organizaseriales(sistema);
    sistema.set(cell::serial2Group, servingGroup(sistema, u'C'));
    sistema.set(cell::i2cGroup, servingGroup(sistema, u'I'));

    Calculai2c(sistema, {});
    for (const auto &[rate, divider] : {std::pair(cell::serialRate, cell::serialDivider),
                                        std::pair(cell::serial2Rate, cell::serial2Divider)})
        sistema.set(rate, Calculabaudios(sistema, sistema[rate], divider, context.prompts));

    // The lines to the PC need all that describes their frames.
    const auto complete = [&](std::initializer_list<Cell> cells) {
        return std::none_of(cells.begin(), cells.end(),
                            [&](Cell place) { return sistema[place].isEmpty(); });
    };
    if (!complete({cell::frameInputStart, cell::frameCounter}))
        sistema.set(cell::frameInputPin, {});
    if (!complete({cell::frameOutputStart, cell::frameOutputLength, cell::frameCounter}))
        sistema.set(cell::frameOutputPin, {});
}

void settleDisplayAndKeypad(Sistema61 &sistema) {
    // A display that is off keeps its formats and pins. Only a panel would still hold the keypad.
    if (!someGroupServes(sistema, group::display) && hasPanel(sistema))
        sistema.set(cell::displayEnablePort, {});
    if (!(sistema[cell::keyCode] + sistema[cell::keyCodeRising] + sistema[cell::keyCodeFalling])
             .isEmpty())
        fill(sistema, cell::keyCodes, plainKeyCodes);

    constexpr double seconds = 0.8;
    const QString frequency = slowestFrequency(
        sistema, [&](int row) { return !sistema.Interfaz(group::keypad, row).isEmpty(); },
        sistema.Interfaz(group::frequency, row::fastGroup));
    sistema.set(cell::keypadCycles,
                decimal(twosComplement(wholePart(number(frequency) * seconds), 8)));
    sistema.set(cell::firstDataSheet, sistema[cell::dataSheet]);
}

void settleSequences(Sistema61 &sistema) {
    updateSequenceLinks(sistema);
    for (int sequence = 1; sequence < segment::sequenceCount; ++sequence)
        if (number(sistema[stateCallsOf(sequence)]) > 0) // of the one that it is a part of
            sistema.set(stateCallsOf(countingSequence(sistema, sequence)), u"1"_s);
    completeStateForms(sistema);
    fillStateTemplateCells(sistema);
}

void settleTasks(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    const bool firstIsEmpty =
        context.programa.Mapa(Programa61::RowCount, segment::fastTask(0)) == 0;
    // One that the user has named waits for its blocks.
    if (firstIsEmpty && isNameOfNewProgram(sistema[cell::firstFastTask])
        && !sistema.Interfaz(group::frequency, row::normalGroup).isEmpty()
        && sistema[cell::secondFastTask].isEmpty())
        sistema.set(cell::firstFastTask, {});

    sistema.set(cell::samplerArgument, argumentOfSampler(sistema));
    replaceAbove(sistema, cell::outputDelay, 10, u"10"_s);
    countTasks(sistema);
    layOutSlots(sistema); // may slow a group down
    sistema.set(cell::traceFrequency,
                slowestFrequency(
                    sistema, [&](int row) { return sistema.Interfaz(group::tracing, row) == u"1"; },
                    u"0"_s));
}
