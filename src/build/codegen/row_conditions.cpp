#include "build/codegen/row_conditions.h"

#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/resources/state_exits.h"
#include "build/resources/state_machines.h"
#include "build/resources/state_starts.h"
#include "build/templates/expression.h"
#include "model/program/rows.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

/// "STR(2,"[TRUE]")" asks for the operand 2; its argument begins behind the comma.
struct Term {
    const BuildContext &context;
    const Argumentos &arguments;
    int row;
    QStringView text; ///< up to its closing parenthesis, which is not in it

    static int indexAt(QStringView text, qsizetype position) {
        const int index = wholeNumber(mid(text, position, 1));
        return index >= 0 ? index : 0;
    }
    int index() const { return indexAt(text, 5); }
    const QString &operand() const { return arguments[std::size_t(index())]; }
    const QString &secondOperand() const { return arguments[std::size_t(indexAt(text, 7))]; }
    QString argument() const { return mid(text, 7); }
    QString letter() const { return mid(text, 7, 1); }
    QString quoted() const {
        const QString whole = argument();
        return mid(whole, 2, whole.size() - 2);
    }
    /// How the program, and how the routine's key, name the kind of the operand.
    QString programKind() const {
        return mid(context.programa.Main(Programa61::OperandType + index() - 1, row), 2, 1);
    }
    QString routineKind() const { return mid(arguments[argument::key], index() + 3, 1); }
    QString listedCell() const {
        return context.sistema.Interfaz(wholeNumber(mid(text, 8, 2)),
                                        wholeNumber(mid(text, 10, 2)));
    }
};

bool occursIn(const QString &text, const QString &part) {
    return find(text, part) > 0;
}

/// A name or an expression stands for a value that only the assembler knows.
bool isNamed(const QString &operand) {
    return !operand.isEmpty() && !isNumber(operand);
}

bool isKind(const Term &term) {
    constexpr QStringView memory = u"fgwvyluzm";
    const QString kind = term.programKind();
    return kind == term.letter()
           || (term.letter() == u"M" && !kind.isEmpty() && memory.contains(kind));
}

bool isPlace(const Term &term) {
    if (term.letter() == u"M")
        return term.operand().startsWith(u"[[");
    return term.operand() == u"[["_s + term.letter() + u"]]"_s;
}

/// A number, or a word of the user's that nothing else can change or read between two instructions.
bool isPlainWord(const Term &term) {
    constexpr QStringView variable = u"DAT";
    constexpr qsizetype digits = 2;
    const QString operand = QString(term.operand()).remove(extendedMark.toString());
    if (term.routineKind() == u"D")
        return isNumber(operand);
    const Sistema61 &sistema = term.context.sistema;
    if (!operand.startsWith(variable) || operand.size() != variable.size() + digits + 1
        || servesInterrupts(sistema))
        return false;
    const int index = hexadecimalNumber(operand.sliced(variable.size(), digits));
    return wholeNumber(sistema.Interfaz(index % listLength, row::ramVariables + index / listLength))
           >= 2;
}

/// The label of a variable or an array, also within an expression.
QString labelIn(const QString &operand) {
    static const QRegularExpression label(u"(DAT|BUF)[0-9A-F]{2}_"_s);
    return label.match(operand).captured();
}

/// What is copied from the end of the first operand to the second one is never overwritten before
/// its turn. Variables follow each other in the memory; an array holds what belongs to it.
bool isApart(const Term &term) {
    const QString from = labelIn(term.operand()), to = labelIn(term.secondOperand());
    if (from == to)
        return from.isEmpty() || term.operand() == term.secondOperand();
    return !from.startsWith(u"DAT") || !to.startsWith(u"DAT") || from < to;
}

std::optional<StateEnd> stateEndedBy(const Term &term) {
    const BuildContext &context = term.context;
    return stateEndedBy(context.sistema, context.programa, term.row, term.index() - 1);
}

/// A state ends by it, and it has to begin again as soon as it is over.
bool restartsWhenOver(const Term &term) {
    const auto end = stateEndedBy(term);
    return end && end->whenOver;
}

/// A state ends by it, and it begins again with that state.
bool restartsWithState(const Term &term) {
    const auto end = stateEndedBy(term);
    return end && end->atStart;
}

/// The operand is the sequence whose state the block changes.
bool isStartAsked(const Term &term) {
    return isStartAskedBehind(term.context.sistema, term.context.programa, term.row,
                              wholeNumber(left(term.operand(), 1)));
}

/// Blocks write to the state's register of the sequence by themselves. They may also just switch
/// off the flag of a change, which the next state needs to begin.
bool isStateWritten(const Term &term) {
    const Programa61 &programa = term.context.programa;
    const QString state = u"ESTD%1_"_s.arg(left(term.operand(), 1));
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString real = Aliastoreal(term.context.prepared.aliases,
                                             programa.Main(Programa61::OperandValue + index, row))
                                     .text;
            if ((real == state || real == u"6,"_s + state)
                && (changesOperand(programa, row, index)
                    || (index == 0 && clearsEnabler(programa, row))))
                return true;
        }
    return false;
}

/// The operand tells when the states of a sequence begin, and none of them has the block or calls
/// it.
bool isOutsideSequence(const Term &term) {
    static const QRegularExpression flag(u",ESTD(\\d)_"_s);
    const BuildContext &context = term.context;
    const auto sequence = flag.match(term.operand());
    if (!sequence.hasMatch())
        return true;
    const int asked = countingSequence(context.sistema, sequence.captured(1).toInt());
    Segments states;
    for (int segment = 0; segment < segment::count; ++segment)
        if (const int own = segment::sequenceOf(segment); own >= 0)
            states[std::size_t(segment)] = countingSequence(context.sistema, own) == asked;
    const CalledSegments called =
        calledSegments(callsOf(context.sistema, context.programa, context.prepared.aliases));
    return !reachedFrom(states, called)[std::size_t(segmentOfRow(context.programa, term.row))];
}

struct Test {
    QStringView name;
    bool (*holds)(const Term &);
};

constexpr Test tests[] = {
    {u"EQU(", [](const Term &t) { return t.operand() == t.secondOperand(); }},
    {u"NEQ(", [](const Term &t) { return t.operand() != t.secondOperand(); }},
    {u"LTV(", [](const Term &t) { return number(t.operand()) < number(left(t.argument(), 3)); }},
    {u"GTV(", [](const Term &t) { return number(t.operand()) > number(left(t.argument(), 2)); }},
    {u"EQV(",
     [](const Term &t) {
         return !t.operand().isEmpty() && !isNamed(t.operand())
                && number(t.operand()) == number(t.argument());
     }},
    {u"NEV(",
     [](const Term &t) {
         return isNamed(t.operand()) || number(t.operand()) != number(t.argument());
     }},
    {u"SBS(", [](const Term &t) { return occursIn(t.operand(), t.quoted()); }},
    {u"NSB(", [](const Term &t) { return !occursIn(t.operand(), t.quoted()); }},
    {u"STR(", [](const Term &t) { return t.operand() == t.quoted(); }},
    {u"NST(", [](const Term &t) { return t.operand() != t.quoted(); }},
    {u"INS(", [](const Term &t) { return occursIn(t.quoted(), t.operand()); }},
    {u"IND(", isKind},
    {u"NIN(", [](const Term &t) { return !isKind(t); }},
    {u"IPL(", isPlace},
    {u"NIP(", [](const Term &t) { return !isPlace(t); }},
    {u"PLN(", isPlainWord},
    {u"IRQ(", [](const Term &t) { return servesInterrupts(t.context.sistema); }},
    {u"APT(", isApart},
    {u"LVS(", restartsWhenOver},
    {u"BGS(", restartsWithState},
    {u"AST(", isStartAsked},
    {u"WST(", isStateWritten},
    {u"OUT(", isOutsideSequence},
    {u"STB(", [](const Term &t) { return t.routineKind() == t.letter(); }},
    {u"NTB(", [](const Term &t) { return t.routineKind() != t.letter(); }},
    {u"FND(", [](const Term &t) { return occursIn(t.listedCell(), t.operand()); }},
    {u"TYP(",
     [](const Term &t) {
         return (t.letter() == u"N" && isNumber(t.operand()))
                || (t.letter() == u"T" && !isNumber(t.operand()));
     }},
};

bool holds(BuildContext &context, const Argumentos &arguments, int row, const QString &condition) {
    for (const Test &test : tests)
        if (condition.startsWith(test.name)) {
            const qsizetype end = condition.indexOf(u')');
            return test.holds({context, arguments, row,
                               QStringView(condition).first(end < 0 ? condition.size() : end)});
        }
    const qsizetype expression = condition.startsWith(u"SYS ") ? 4 : 0;
    return Evaluacion(context, condition.sliced(expression)).holds();
}

} // namespace

bool Evaluacondicion(BuildContext &context, const Argumentos &arguments, int row,
                     const QString &condition) {
    QString rest = condition, join = u"&&"_s;
    bool value = true;
    while (true) {
        const bool term = holds(context, arguments, row, rest);
        value = join == u"&&" ? value && term : join == u"||" && (value || term);
        const qsizetype end = find(rest, u")");
        const QString next = end > 0 ? trim(mid(rest, end + 1)) : QString();
        if (!next.contains(u'('))
            return value;
        join = left(next, 2);
        rest = trim(mid(next, 3));
    }
}
