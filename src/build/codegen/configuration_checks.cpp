#include "build/codegen/configuration_checks.h"

#include "build/codegen/communication_checks.h"
#include "build/codegen/operand_use.h"
#include "build/resources/data_sheets.h"
#include "build/resources/display_plan.h"
#include "build/resources/flash_plan.h"
#include "build/resources/scan_groups.h"
#include "build/resources/serial.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/letter_lists.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/editable_devices.h"
#include "model/program/name_uses.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

bool isBlank(const Sistema61 &sistema, Cell cell) {
    return trim(sistema[cell]).isEmpty();
}

QString checkSecondSerialPort(const Sistema61 &sistema) {
    constexpr int receives = 0b101; // bits of the port's mode
    constexpr int lastWithoutSending = 1;
    if (!ofAllGroups(sistema, group::communication).contains(u'C'))
        return {};
    if (wholeNumber(sistema[cell::serial2Mode]) & receives) {
        if (isBlank(sistema, cell::serial2ReceiveBuffer))
            return u"FALTA ASIGNAR EL BUFFER DE RECEPCION (SERIAL SC2)"_s;
        if (isBlank(sistema, cell::serial2ReceiveFlag))
            return u"FALTA ASIGNAR BANDERA DE RECEPCION DE TRAMA (SERIAL SC2)"_s;
    }
    if (number(sistema[cell::serial2Mode]) > lastWithoutSending
        && isBlank(sistema, cell::serial2TransmitBuffer))
        return u"FALTA ASIGNAR EL BUFFER DE TRANSMISION (SERIAL SC2)"_s;
    return {};
}

/// Without one the fast group would run as often as it can, and no clock would be right.
bool isUnknownSampler(const Sistema61 &sistema) {
    const QString text = trim(sistema[cell::sampler]);
    return !text.isEmpty()
           && (!text.front().isDigit() || presentSampler(sistema) > Sampler::TimeBase);
}

/// Some samplers wait for something that the user has to name.
bool lacksArgument(const Sistema61 &sistema) {
    constexpr Sampler waiting[] = {Sampler::RisingEdge, Sampler::FallingEdge, Sampler::Device,
                                   Sampler::BusDelay, Sampler::Subroutine};
    return std::ranges::find(waiting, presentSampler(sistema)) != std::end(waiting)
           && isBlank(sistema, cell::samplerArgument);
}

QString checkLowVoltage(const Sistema61 &sistema) {
    const auto watches = [&](int groupRow) {
        return sistema.Interfaz(group::inputPorts, groupRow).contains(lowVoltagePort);
    };
    const auto works = [&](int groupRow) {
        return watches(groupRow) && isRunning(sistema, groupRow);
    };
    const bool isWatched = std::ranges::any_of(scanGroups, works);
    if (isBlank(sistema, cell::lowVoltageBit))
        return isWatched ? noLowVoltagePin.toString() : QString();
    if (std::ranges::none_of(scanGroups, watches))
        return u"FALTA PEGAR PUERTO BAJO VOLTAJE EN ESTRUCTURA (ENTRADAS DIGITALES)"_s;
    if (!isWatched)
        return u"EL GRUPO DE TAREAS QUE VIGILA EL BAJO VOLTAJE ESTA AUSENTE. ELIJA OTRO EN "
               "CONFIGURACIONES GENERALES, HARDWARE"_s;
    return {};
}

/// A block that presents an array of the flash, or whatever a variable points at.
bool presentsArray(const Programa61 &programa, const QStringList &arrays, int row) {
    if (!programa.Main(Programa61::Instruction, row).startsWith(u"VS"))
        return false;
    for (int index = 0; index < Programa61::operandCount; ++index) {
        const QString &value = programa.Main(Programa61::OperandValue + index, row);
        if (!value.isEmpty()
            && (OperandUse::of(programa, row, index).isIndirect
                || std::ranges::any_of(
                    arrays, [&](const QString &array) { return usesName(value, array); })))
            return true;
    }
    return false;
}

} // namespace

QString checkPorts(const Sistema61 &sistema) {
    if (const QString failure = checkChosenPorts(sistema); !failure.isEmpty())
        return failure;
    if (const QString failure = checkSecondSerialPort(sistema); !failure.isEmpty())
        return failure;
    if (const QString failure = checkLowVoltage(sistema); !failure.isEmpty())
        return failure;
    if (sistema.Interfaz(0, row::modules).size() == 1)
        return u"INCORRECTO EL NOMBRE DEL PRIMER MODULO FUNCIONAL"_s;
    return {};
}

QString checkTracing(const Sistema61 &sistema) {
    constexpr int lowest = 300, highest = 20000;
    double tracing = 0;
    for (const int groupRow : scanGroups)
        tracing += number(sistema.Interfaz(group::tracing, groupRow));
    const double rate = number(sistema[cell::traceFrequency]);
    if (tracing > 0 && (rate < lowest || rate > highest))
        return u"LA VELOCIDAD DE LA TAREA DE TRAZADO ESTA FUERA DE RANGO"_s;
    return {};
}

QString checkTracedFrame(const Sistema61 &sistema) {
    constexpr int longestFrame = 254;
    if (ofAllGroups(sistema, group::tracing).isEmpty())
        return {};
    if (isBlank(sistema, cell::firstTraced))
        return noTracedVariable.toString();
    const bool overSerialPort =
        wholeNumber(sistema[cell::onlineProgramming]) == serial::programsTheChip
        && number(sistema[cell::serialGroups]) == 0;
    if (isBlank(sistema, cell::tracePin) && !overSerialPort)
        return u"FALTA ASIGNAR EL BIT DE PUERTO PARA EL TRAZADO"_s;
    if (number(sistema[cell::tracedBytes]) > longestFrame)
        return u"VALOR NO VALIDO EN LA VARIABLE FINAL DEL TRAZADO: CABEN 254 BYTES"_s;
    return {};
}

QString Revisaconfiguracion(const Sistema61 &sistema, const Programa61 &programa) {
    constexpr int slowestScan = 66;
    const bool displays = someGroupServes(sistema, group::display);
    if (displays && sistema[cell::firstDisplayFormat].isEmpty())
        return u"NO HAY FORMATOS DEFINIDOS. DIGITE ALGUNOS ..."_s;
    if (displays && number(sistema[cell::displayType]) == 0)
        return u"NO HAY DISPLAY SELECCIONADO. ELIJA UNO ..."_s;
    if (const QString failure = showsDataSheets(sistema) ? checkDataSheets(sistema) : QString();
        !failure.isEmpty())
        return failure;
    if (number(sistema.Interfaz(group::frequency, row::fastGroup)) < slowestScan)
        return u"VELOCIDAD DEL PROGRAMA MENOR QUE 66"_s;
    if (isUnknownSampler(sistema))
        return u"NO EXISTE EL MUESTREADOR %1 DE LA TAREA RAPIDA"_s.arg(sistema[cell::sampler]);
    if (lacksArgument(sistema))
        return u"FALTA ELEGIR LO QUE ESPERA EL MUESTREADOR DE LA TAREA RAPIDA"_s;
    if (const QString &device = sistema[cell::samplerArgument];
        presentSampler(sistema) == Sampler::Device
        && findDevice(programa.Devices, device).isEmpty())
        return u"NO EXISTE EL DISPOSITIVO %1, QUE ES EL MUESTREADOR DE LA TAREA RAPIDA"_s.arg(
            device);
    return {};
}

void Marcausos(Sistema61 &sistema, const Programa61 &programa) {
    constexpr int keypad = 64;
    constexpr int operand1 = Programa61::OperandValue, operand6 = operand1 + 5;
    int routines = 0, functions = 0;
    QStringList arrays;
    for (const Symbol &array : symbolsOf(sistema, SymbolArea::Flash))
        arrays += array.name;
    for (int row = 1; row <= programa.Cantidadmain(); ++row) {
        if (presentsArray(programa, arrays, row))
            routines |= showsArrays;
        const QString &mark = programa.Main(operand6, row);
        if (mark.startsWith(u"USE_ROUT_"))
            routines |= wholeNumber(right(mark, 5));
        else if (mark.startsWith(u"USE_FUNC_"))
            functions |= wholeNumber(right(mark, 5));
        for (int operand = operand1; operand < operand6; ++operand)
            if (programa.Main(operand, row) == u"[PUNTOS_DISPLAY]")
                routines |= usesDecimalPoints;
    }
    if (!sistema[cell::keyCode].isEmpty() || !sistema[cell::keyCodeRising].isEmpty()
        || !sistema[cell::keyCodeFalling].isEmpty())
        routines |= keypad;
    sistema.set(cell::routinesUsed, decimal(routines));
    sistema.set(cell::functionsUsed, decimal(functions));
}
