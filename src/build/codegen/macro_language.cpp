#include "build/codegen/macro_language.h"

#include "build/codegen/access_lines.h"
#include "build/codegen/instructions.h"
#include "build/codegen/local_labels.h"
#include "build/codegen/row_conditions.h"
#include "build/codegen/selection.h"
#include "build/resources/state_exits.h"
#include "build/templates/expression.h"
#include "model/program/programa61.h"
#include "platform/numbers.h"

#include <QStringBuilder>

#include <algorithm>

namespace {

constexpr QStringView messageMark = u"MESSAGE:";
constexpr qsizetype formLength = 8; ///< "HAB(1,9)"

struct Macro {
    BuildContext &context;
    GeneratorState &state;
    Block &block;
    SourceLine &line;

    int digit(qsizetype position) const {
        return std::max(0, wholeNumber(mid(line.text, position, 1)));
    }
    QString &operand(int index) const { return state.Argumento[std::size_t(index)]; }
    /// "SET(3,B)" speaks of operand 3 and of the place or the label B.
    int index() const { return digit(5); }
    QChar letter() const { return line.text.size() < 7 ? QChar() : line.text[6]; }
    QString label() const { return u"<_"_s + letter() + u"_>"_s; }
    /// "HAB(1,9)" and "HAB(1,*)" decide whether the block runs at all.
    bool testsEnabler() const { return begins(u"HAB(1,9)") || begins(u"HAB(1,*)"); }
    QString behindForm() const { return mid(line.text, formLength + 1); }
    bool begins(QStringView text) const { return line.text.startsWith(text); }
};

QString token(int index) {
    return u"<."_s + decimal(index) + u".>"_s;
}

void cutOutOperands(Macro &macro) {
    constexpr int mostCutOuts = 2;
    constexpr qsizetype length = 7; // "\2,3,4;": of operand 2 four characters from the third
    QString &line = macro.line.text;
    qsizetype behind = 1; // an operand may hold backslashes of its own
    for (int i = 0; i < mostCutOuts; ++i) {
        const qsizetype at = find(line, u"\\", behind);
        if (at == 0)
            return;
        const QString part =
            mid(macro.operand(macro.digit(at + 1)), macro.digit(at + 3), macro.digit(at + 5));
        line = left(line, at - 1) + part + mid(line, at + length);
        behind = at + part.size();
    }
}

void exchangeOperands(Macro &macro) {
    std::swap(macro.operand(macro.digit(5)), macro.operand(macro.digit(7)));
    macro.line.text = macro.behindForm();
    if (macro.begins(u":"))
        macro.line.text.remove(0, 1);
}

/// "PUT(5,REGC_)" begins and ends the line.
void replaceOperand(Macro &macro) {
    macro.operand(macro.index()) = mid(macro.line.text, 7).chopped(1);
    macro.line.text.clear();
}

// --- SET( and RST(: write a bit where it belongs ---

/// Zero is the flag that INCX and CLRX leave.
QString writeZeroFlag(int &indexRegister, bool zero) {
    if (zero) {
        indexRegister = 0;
        return instructions(u"CLRX"_s);
    }
    if (indexRegister < GeneratorState::unknownIndex) {
        ++indexRegister;
        return instructions(u"INCX"_s);
    }
    indexRegister = 1;
    return instructions(u"CLRX; INCX"_s);
}

void writeBit(Macro &macro) {
    const int index = macro.index();
    QString &operand = macro.operand(index);
    if (isPlaceholder(operand) && macro.letter() != u'M')
        operand = placeholder(macro.letter());
    // A negated output takes the opposite.
    const QChar plainKind = macro.begins(u"SET(") ? u'B' : u'C';
    const bool set = operandKind(macro.state.Argumento, index) == plainKind;

    QString places = u"BMM"_s;
    if (operand == u"[[Z]]") {
        macro.line.text = writeZeroFlag(macro.state.Valorregistrox, set);
        places = u"ZMM"_s;
    } else if (operand == u"[[C]]") {
        macro.line.text = instructions(set ? u"SEC"_s : u"CLC"_s);
        places = u"CMM"_s;
    } else {
        macro.line.text = instructions(set ? u"BSET %1"_s : u"BCLR %1"_s,
                                       {operand == u"[[B]]" ? resultBit : token(index)});
    }
    macro.line.continuation += u"\t;CRLF__;DEVICE_OUT="_s + places;
}

// --- HAB( and NHA(: pass the block over when its enabler is false, or true ---

/// A routine written for a block with enabler also serves the block without one.
void makeRoomForEnabler(Argumentos &arguments) {
    std::move_backward(arguments.begin() + 1, arguments.begin() + Programa61::operandCount,
                       arguments.begin() + Programa61::operandCount + 1);
    arguments[1] = alwaysTrue;
    arguments[argument::key].insert(3, u'B');
}

/// Goes where the form leads, by an instruction that tests no bit.
QString branchOfForm(Macro &macro, const QString &mnemonic) {
    const QString label =
        macro.begins(u"HAB(1,9)") ? skipLabel(macro.block, macro.state) : macro.label();
    return instructions(mnemonic + u" %1"_s, {label});
}

/// A block that is never enabled has no code, but for the jump past the rest of its line.
void neverRun(Macro &macro) {
    const bool lineGoesOn = macro.block.nextLevel > macro.block.level;
    macro.line.text = (lineGoesOn ? branchOfForm(macro, u"BRA"_s) : u"\t\t"_s) + u";DEVICE_END"_s;
    macro.block.writesRegisters = 0;
}

/// `goesOn`: the branch is never taken. Otherwise it always is.
void branchOnConstant(Macro &macro, bool goesOn) {
    const QString &key = macro.state.Argumento[argument::key];
    QString &line = macro.line.text;
    const auto openStructure = [&] {
        macro.state.Etiquetaspendientes.append(OpenStructure{.row = macro.block.number});
        return localLabel(macro.block.number, u'E');
    };
    // A condition behind the first one does not decide alone that a structure is never reached.
    if (line.contains(u"<_*_>") && (goesOn || macro.index() == 1)) {
        line = goesOn ? u"TRUE,<_*_>"_s : u"FALSE,<_*_>"_s;
    } else if (line.contains(u"<_%_>") && !line.contains(token(macro.index()))) {
        line = macro.behindForm();
    } else if (key == (goesOn ? u"[JPBANNNN_]" : u"[JPCANNNN_]")) {
        line = instructions(goesOn ? u"BRSET %1,%2"_s : u"BRCLR %1,%2"_s,
                            {macro.context.sistema[cell::constantCondition], openStructure()});
    } else if (goesOn) {
        line.clear();
        if (key.startsWith(u"[SCBF"))
            openStructure();
    } else if (macro.testsEnabler()) {
        neverRun(macro);
    } else {
        line = branchOfForm(macro, u"BRA"_s);
    }
}

void branchOnBit(Macro &macro, int index, bool inverted) {
    QString &operand = macro.operand(index);
    if (operand == u"[[M]]") {
        const QChar last = macro.state.Estadoresultado.bit;
        operand = branchUnless(last).isEmpty() ? resultBit : placeholder(last);
    }
    const QChar place = placeOf(operand);
    const QString branch = branchUnless(inverted ? opposite(place) : place);
    if (!branch.isEmpty()) {
        checkCondition(operand, macro.block);
        macro.line.text = branchOfForm(macro, branch);
        return;
    }
    if (place == u'B' || place == u'b') {
        operand = resultBit;
        inverted = inverted != (place == u'b');
        if (!inverted) { // the routine brings the code for this case itself
            macro.line.text = macro.behindForm();
            return;
        }
    }
    macro.line.text =
        instructions(inverted ? u"BRSET %1,%2"_s : u"BRCLR %1,%2"_s, {token(index), macro.label()});
}

void branchOnEnabler(Macro &macro) {
    const int index = macro.index();
    Argumentos &arguments = macro.state.Argumento;
    if (index == 1 && arguments[argument::blockClass].startsWith(u'h'))
        makeRoomForEnabler(arguments);
    const QChar kind = operandKind(arguments, index);
    const QChar invertedKind = macro.begins(u"NHA(") ? u'B' : u'C';
    const bool inverted = kind.toUpper() == invertedKind;
    if (macro.operand(index) == alwaysTrue) {
        branchOnConstant(macro, !inverted);
    } else {
        macro.block.skips |= macro.testsEnabler();
        branchOnBit(macro, index, inverted);
    }
}

// --- Counting down, and other branches ---

void countDown(Macro &macro) {
    const QString &operand = macro.operand(macro.index());
    const QChar place = placeOf(operand);
    if (place == u'A')
        macro.line.text = instructions(u"DBNZA %1"_s, {macro.label()});
    else if (place == u'X' || place == u'H')
        macro.line.text = instructions(u"DBNZX %1"_s, {macro.label()});
    else
        macro.line.text =
            instructions(u"DBNZ %1,%2"_s, {operand == u",X" ? u"X"_s : operand, macro.label()});
}

/// Loads H:X with an operand that is not there yet, each line closed by "; ".
QString loadIndex(const QString &operand) {
    if (constexpr QStringView inRegister = u"AXHD"; inRegister.contains(placeOf(operand)))
        return {};
    if (operand == u",X")
        return u"LDA ,X; LDX 1,X; PSHA; PULH; "_s;
    if (operand.endsWith(u",X"))
        return u"LDA %1,X; LDX {%1 + 1},X; PSHA; PULH; "_s;
    return u"LDHX %1; "_s;
}

void countDownIndexed(Macro &macro) {
    const QString &operand = macro.operand(macro.index());
    const QString address = operand.endsWith(u",X") ? operand.chopped(2) : operand;
    macro.line.text = instructions(loadIndex(operand) + u"DBNZ X,%2"_s, {address, macro.label()});
}

void branchIfEqual(Macro &macro) {
    macro.line.text = instructions(u"BEQ %1"_s, {macro.label()});
}

// --- Forms that hand the line on ---

void keepForNextBlock(Macro &macro) {
    macro.state.Operandopendiente = macro.operand(macro.digit(14));
    macro.line.text.clear();
}

void selectCase(Macro &macro) {
    macro.block.trimmable = false;
    macro.line.text = Armaseleccion(macro.context, macro.state, macro.block);
}

void accessOperand(Macro &macro) {
    macro.line.text = Expandeacceso(macro.line.text, macro.state, macro.line.continuation);
}

void returnLabel(Macro &macro) {
    const int sequence = wholeNumber(left(macro.operand(macro.digit(3)), 1));
    if (macro.state.sequencesWithReturn.contains(sequence))
        macro.block.message = u"ESTE PROCESO YA TIENE UN SELECTOR, Y SU FORMATO SOLO PERMITE UNO. "
                              "ELIJA EL FORMATO I O R"_s;
    macro.state.sequencesWithReturn += sequence;
    macro.line.text = u"RETES%1_:\t"_s.arg(sequence);
}

/// "INI(5,2)" goes to the label 2 in the first turn of a state that ends by the operand 5.
void branchOnStateStart(Macro &macro) {
    const BuildContext &context = macro.context;
    const auto end =
        stateEndedBy(context.sistema, context.programa, macro.block.row, macro.index() - 1);
    const QString label = macro.label();
    macro.line.text.clear();
    if (end && end->atStart)
        macro.line.text = instructions(u"BRSET 7,ESTD%1_,%2"_s, {decimal(end->sequence), label});
}

struct NamedForm {
    QStringView beginning;
    void (*expand)(Macro &);
};

constexpr NamedForm forms[] = {
    {u"SET(", writeBit},           {u"RST(", writeBit},
    {u"HAB(", branchOnEnabler},    {u"NHA(", branchOnEnabler},
    {u"HDB(", countDown},          {u"HIB(", countDownIndexed},
    {u"HBQ(", branchIfEqual},      {u";INIC:MEMBER", keepForNextBlock},
    {u";SELECT:CASE", selectCase}, {u"A", accessOperand},
    {u"<(", returnLabel},          {u"INI(", branchOnStateStart},
    {u"PUT(", replaceOperand},
};

/// "STB(3,B)" and what follows when it holds.
Form expandCondition(Macro &macro) {
    QString &line = macro.line.text;
    const qsizetype end = find(line, u")");
    if (!Evaluacondicion(macro.context, macro.state.Argumento, macro.block.row, left(line, end)))
        return Form::Refused;
    line = mid(line, end + 1);
    return Form::Done;
}

} // namespace

SourceLine SourceLine::split(const QString &line) {
    constexpr qsizetype labelLength = 6; // "<_9_>:"
    if (line.startsWith(u"<_"))
        return {left(line, labelLength), mid(line, labelLength + 1), {}};
    SourceLine parts{line, {}, {}};
    const auto cut = [&parts](QStringView mark) -> QString {
        const qsizetype at = parts.text.indexOf(mark, 1);
        if (at < 0)
            return {};
        const QString behind = parts.text.sliced(at + mark.size());
        parts.text.truncate(at);
        return behind;
    };
    parts.alternative = cut(u";ELSE__");
    parts.continuation = cut(u";CRLF__");
    return parts;
}

Form expandForm(BuildContext &context, GeneratorState &state, Block &block, SourceLine &line) {
    Macro macro{context, state, block, line};
    cutOutOperands(macro);
    if (const qsizetype message = line.text.indexOf(messageMark); message >= 0) {
        block.message = line.text.sliced(message + messageMark.size());
        return Form::Done;
    }
    if (macro.begins(u"EXC("))
        exchangeOperands(macro);
    for (const NamedForm &form : forms)
        if (macro.begins(form.beginning)) {
            form.expand(macro);
            return Form::Done;
        }
    const QChar first = line.text.isEmpty() ? QChar() : line.text[0];
    return first >= u'B' && first <= u'Z' ? expandCondition(macro) : Form::Plain;
}

void replaceExpression(BuildContext &context, QString &line) {
    const qsizetype start = line.indexOf(u"[[");
    const qsizetype end = start < 0 ? -1 : line.indexOf(u"]]", start + 2);
    if (end < 0)
        return;
    const QString value = Evaluacion(context, line.sliced(start + 2, end - start - 2)).text();
    line = line.first(start) + value + line.sliced(end + 2);
}

void checkCondition(const QString &operand, Block &block) {
    if (registersOfCondition(placeOf(operand)) & changedBy(block.code) & reg::ofProcessor)
        block.message = u"EL DISPOSITIVO CAMBIA ESA CONDICION DEL PROCESADOR ANTES DE LEERLA. "
                        "COPIELA PRIMERO EN UN BOOLEANO"_s;
}

QChar operandKind(const Argumentos &arguments, int operand) {
    const QString kind = mid(arguments[argument::key], operand + 3, 1);
    return kind.isEmpty() ? QChar() : kind[0];
}
