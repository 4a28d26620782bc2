#include "build/codegen/module_operands.h"

#include "build/codegen/effects.h"
#include "build/codegen/instructions.h"
#include "build/codegen/load_order.h"
#include "build/codegen/operand_code.h"
#include "build/codegen/operand_use.h"
#include "model/program/pin_options.h"
#include "model/program/segments.h"
#include "platform/numbers.h"

#include <algorithm>
#include <utility>

namespace {

using enum Transfer;

const QString wrongOperands = u"SELECCION DE OPERANDOS INCORRECTA"_s;

enum class Role { Input, Output };

/// How an operand is written as a value.
enum class Immediate { No, Constant, Address };

/// What a module's declaration asks for and the kind of the operand decide how it is transferred.
/// The cells "1" and "3" are REGA_ and REGC_; a word gets there, and back, through H:X, and a byte
/// comes back through A.
const struct {
    const char *places, *kinds;
    Role role;
    Transfer transfer;
    Immediate immediate = Immediate::No;
} bindings[] = {
    {"C", "BC", Role::Input, BitToCarry},
    {"B", "BC", Role::Input, BitToAccumulator},
    {"A", "BC", Role::Input, BitToA},
    {"X", "BC", Role::Input, BitToX},
    {"A", "FWMGV", Role::Input, LoadA},
    {"A", "KD", Role::Input, LoadA, Immediate::Constant},
    {"H", "FWMGV", Role::Input, LoadH},
    {"H", "KD", Role::Input, LoadH, Immediate::Constant},
    {"X", "FWMGV", Role::Input, LoadX},
    {"X", "KD", Role::Input, LoadX, Immediate::Constant},
    {"D", "FWGV", Role::Input, LoadHX},
    {"D", "KD", Role::Input, LoadHX, Immediate::Constant},
    {"D", "M", Role::Input, LoadHX, Immediate::Address},
    {"13", "FG", Role::Input, Move},
    {"13", "K", Role::Input, Move, Immediate::Constant},
    {"13", "WV", Role::Input, LoadHX},
    {"13", "DM", Role::Input, LoadHX, Immediate::Address},

    {"C", "BC", Role::Output, CarryToBit},
    {"Z", "BC", Role::Output, ZeroToBit},
    {"B", "BC", Role::Output, AccumulatorToBit},
    {"A", "BC", Role::Output, AToBit},
    {"X", "BC", Role::Output, XToBit},
    {"A", "FWMGV", Role::Output, StoreA},
    {"H", "FWMGV", Role::Output, StoreH},
    {"X", "FWMGV", Role::Output, StoreX},
    {"D", "FWMGV", Role::Output, StoreHX},
    {"13", "FMG", Role::Output, LoadA},
    {"13", "WV", Role::Output, LoadHX},
};

QString asImmediate(const QString &operand, Immediate immediate) {
    if (immediate == Immediate::No)
        return operand;
    return u'#' + (immediate == Immediate::Constant ? asDecimal(operand) : operand);
}

/// Transfers an operand to the place that the module declares, or from there.
OperandCode bind(QChar place, QChar kind, Role role, const QString &operand) {
    if (place == u'N' && kind == u'A') // an operand that users cannot change
        return {};
    if (operand == alwaysTrue)
        return {.refusal = wrongOperands};
    for (const auto &binding : bindings) {
        if (binding.role != role || !QLatin1StringView(binding.places).contains(place)
            || !QLatin1StringView(binding.kinds).contains(kind))
            continue;

        const QString cell = cellOfPlace(place);
        QString from = asImmediate(operand, binding.immediate), to = cell;
        if (role == Role::Output && !cell.isEmpty())
            std::swap(from, to);

        const bool isItem = operand.endsWith(u",X"); // a MOV does not reach it, nor does H:X
        if (isItem && (binding.transfer == LoadHX || binding.transfer == StoreHX))
            return {.refusal = u"ESTE OPERANDO DEL DISPOSITIVO NO PUEDE SER INDEXADO"_s};
        const Transfer transfer = isItem && binding.transfer == Move ? LoadA : binding.transfer;
        const OperandCode code = Codigooperandos(transfer, from, kind, to);
        if (transfer == Move || cell.isEmpty())
            return code;
        const OperandCode store = transfer == LoadHX ? Codigooperandos(StoreHX, to, kind)
                                                     : Codigooperandos(StoreA, to, {});
        return {joinLines({code.code, store.code}), store.result, store.refusal};
    }
    return {.refusal = wrongOperands};
}

/// A boolean output is handed on in the result bit, like those of all blocks: the next instruction
/// may change a condition of the processor.
OperandCode bindBooleanOutput(QChar place, QChar kind, const QString &operand) {
    const bool isResultBit = operand == resultBit || placeOf(operand) == u'B';
    if (!isResultBit && isPlaceholder(operand) && (placeOf(operand) != place || kind == u'C'))
        return {.refusal = wrongOperands};
    const OperandCode output =
        bind(place, kind, Role::Output, isResultBit ? placeholder(u'B') : operand);
    if (!output.refusal.isEmpty())
        return output;
    const QChar result = output.result.front();
    const QString copy =
        result == u'b' ? instructions(u"BRSET %1,* + 7; BSET %1; BRA * + 4; BCLR %1"_s, {resultBit})
                       : Codigooperandos(BitToAccumulator, placeholder(result), u'B').code;
    return {joinLines({output.code, copy}), u"BMM"_s};
}

/// Letters of the places where the module takes its inputs and leaves its output.
QString placesOfCalled(const Sistema61 &sistema, const QString &module) {
    if (module == u"LOADVI")
        return u"ANNNNN"_s;
    return declaredPlaces(sistema, wholeNumber(mid(module, 4))) + u"NNN"_s;
}

/// Why the operands of a call do not suit its module: mostly there are more of them, or fewer.
QString complaintAbout(const QString &places, const QString &kinds) {
    const qsizetype declared = places.size() - places.count(u'N');
    qsizetype given = 0;
    for (const QChar kind : kinds)
        given += !QStringView(u"AXN").contains(kind);
    if (declared == given)
        return wrongOperands;
    return wrongOperands
           + u". ARGUMENTOS DEL MODULO: %1, DE ESTE DISPOSITIVO: %2"_s.arg(decimal(int(declared)),
                                                                           decimal(int(given)));
}

/// A block may have its name between its two inputs. Here it stands behind them.
Argumentos inputsFirst(Argumentos arguments) {
    constexpr int second = 3, output = second + 2;
    QString &kinds = arguments[argument::fullKey];
    const auto kindOf = [&](int operand) -> QChar & { return kinds[operand + 2]; };
    if (kinds.size() > output + 2 && kindOf(second) == u'X' && kindOf(output) != u'N') {
        std::swap(arguments[second], arguments[second + 1]);
        std::swap(kindOf(second), kindOf(second + 1));
    }
    return arguments;
}

/// What a call gives its module when it takes nothing back; else 0.
int inputsWithoutOutput(const Programa61 &programa, int row) {
    int inputs = -1 - hasEnabler(programa, row); // the module is an operand, too
    for (int index = 0; index < Programa61::operandCount; ++index) {
        if (OperandUse::of(programa, row, index).writes)
            return 0;
        inputs += !programa.Main(Programa61::OperandType + index, row).isEmpty();
    }
    return inputs;
}

} // namespace

QString declaredPlaces(const Sistema61 &sistema, int segment) {
    const int module = segment::moduleOf(segment);
    return module < 0 ? QString() : left(sistema[moduleName(module)], 3);
}

QString Cargaoperandos(const Sistema61 &sistema, const Argumentos &given, const QString &module) {
    const Argumentos arguments = inputsFirst(given);
    constexpr int first = 2, last = 5; // operands that may be the module itself
    const auto kind = [&](int operand) {
        const QString letter = mid(arguments[argument::fullKey], operand + 3, 1);
        return letter.isEmpty() ? QChar(u'N') : letter[0];
    };
    const auto isBit = [&](int operand) { return kind(operand) == u'B' || kind(operand) == u'C'; };
    int call = first;
    while (call <= last && kind(call) != u'X')
        ++call;
    if (call > last)
        return {};

    const QString places = placesOfCalled(sistema, module);
    QString refusal;
    const auto transfer = [&](int operand, int place, Role role) {
        const OperandCode code =
            role == Role::Output && isBit(operand)
                ? bindBooleanOutput(places[place], kind(operand), arguments[operand])
                : bind(places[place], kind(operand), role, arguments[operand]);
        if (!code.refusal.isEmpty())
            refusal = code.refusal;
        return code;
    };

    QList<ModuleInput> inputs;
    for (int operand = first; operand < call; ++operand) {
        const int place = operand - first;
        // Who indexes with X uses H, too.
        const bool isWholeIndex =
            places[place] == u'X' && !left(places, call - first).contains(u'H');
        inputs += {places[place], arguments[operand], isBit(operand),
                   joinLines({transfer(operand, place, Role::Input).code,
                              isWholeIndex ? instructions(u"CLRH"_s) : QString()})};
    }
    const std::optional<QString> load = inLoadOrder(inputs);
    if (!load && refusal.isEmpty())
        refusal = u"DOS ARGUMENTOS DEL MODULO NECESITAN EL MISMO REGISTRO. ELIJALE OTRO SITIO A "
                  "UNO EN LA PAGINA FUNCIONALES, O DELOS EN VARIABLES"_s;

    // A module without inputs is there for its output.
    OperandCode output;
    if (call == first || (call < last && kind(call + 1) != u'N'))
        output = transfer(call + 1, call - first, Role::Output);
    if (refusal == wrongOperands)
        refusal = complaintAbout(places, mid(arguments[argument::fullKey], first + 3, 4));
    if (!refusal.isEmpty())
        return u"ERROR: "_s + refusal;

    const QString code =
        joinLines({*load, Codigooperandos(Call, arguments[call], {}).code, output.code});
    return output.result.isEmpty() ? code : code + u";DEVICE_OUT="_s + output.result;
}

QString certainInputs(const Sistema61 &sistema, int segment) {
    const QString places = declaredPlaces(sistema, segment).remove(u'N');
    return left(places, places.size() - 1);
}

ModulePlaces placesOf(const Sistema61 &sistema, const Programa61 &programa,
                      const QList<SegmentCall> &calls, int segment) {
    const QString places = declaredPlaces(sistema, segment).remove(u'N');
    const auto isCalledWith = [&](qsizetype inputs) {
        return std::ranges::any_of(calls, [&](const SegmentCall &call) {
            return call.to == segment && operationOf(programa, call.row) == u"ME"
                   && inputsWithoutOutput(programa, call.row) == inputs;
        });
    };
    if (places.isEmpty() || isCalledWith(places.size()))
        return {places, {}};
    return {places.chopped(1), isCalledWith(0) ? places.back() : QChar()};
}
