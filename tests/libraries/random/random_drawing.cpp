#include "libraries/random/random_drawing.h"

#include "libraries/random/operations.h"
#include "model/program/instruction_codes.h"

#include <QRegularExpression>

namespace {

constexpr int deepest = 2; ///< blocks within blocks

/// The codes of the blocks that can stand anywhere, by their operation. Those for states, ranges
/// and the stack need others around them.
const QList<QStringList> &freeCodes() {
    static const QList<QStringList> all = [] {
        const QRegularExpression bound(u"^(ME|PS|PU|LTP|GT..P|(GT|LT|EQ)[GV])"_s),
            unused(u"N*_$"_s);
        QMap<QString, QStringList> codes;
        for (QString code : instructionCodes().keys())
            if (meaning::operations().contains(code.first(2)) && !code.contains(bound))
                codes[code.first(2)] += code.remove(unused);
        return codes.values();
    }();
    return all;
}

/// Operands that must be of a sort, counted behind the enabler.
const struct {
    QStringView operations;
    int operand;
    QStringView kinds, choices;
} specialOperands[] = {
    {u"ND FD PL OS SD NR NL", 1, u"KD", u"0 1 2 3 255 (UNO)"},
    {u"ND FD PL OS SD NR NL", 3, u"FW", u"L2"},
    {u"RT", 0, u"F", u"L2"},
    {u"MQ ES EC", 0, u"W", u"A1 A2"},
    {u"ES EC", 1, u"W", u"A1 A2"},
    {u"MQ", 1, u"KF", u"F6"},
    {u"MQ", 1, u"K", u"1 2 4"},
    {u"MQ", 2, u"W", u"A1 A2"},
    {u"MT", 0, u"F", u"F6"},
    {u"DS DC", 1, u"K", u"1 3 6"},
    {u"DS DC", 0, u"W", u"X2"},
    {u"DS DC", 2, u"W", u"X2"},
    {u"MR ML VR VL", 0, u"K", u"0 1 2 3 4 5 9 (UNO)"},
};

} // namespace

int RandomDrawing::number(int largest) {
    const int edges[] = {0, 0, 1, 2, 0x7F, 0x80, 0x99, 0xFF, 0x100, 0x7FFF, 0x8000, 0xFFFF};
    return (oneIn(2) ? edges[below(std::size(edges))] : below(0x10000) >> below(9)) & largest;
}

QString RandomDrawing::oneOf(const QString &choices) {
    return oneOf(choices.split(u' '));
}

QString RandomDrawing::oneOf(const QStringList &all) {
    return all[below(int(all.size()))];
}

QString RandomDrawing::variable(QChar kind) {
    switch (kind.unicode()) {
    case u'B':
    case u'C':
        return oneIn(9) ? meaning::overflowName : u'B' + QString::number(1 + below(8));
    case u'F':
    case u'G':
        return oneIn(12)   ? meaning::remainderName
               : oneIn(30) ? meaning::tableName
               : oneIn(12) ? oneOf(meaning::temporaries().keys())
               : oneIn(9)  ? oneOf(meaning::parts().keys())
                           : oneOf(u"F1 F2 F3 F4 F5 X1"_s);
    case u'W':
    case u'V':
        return oneIn(30) ? meaning::tableName : oneOf(u"W1 W2 W3 W4 W1 W2 X1 F3"_s);
    case u'K':
    case u'D':
        return oneIn(4) ? oneOf(meaning::constants().keys())
                        : QString::number(number(kind == u'K' ? 0xFF : 0xFFFF));
    case u'T':
        return u"1,CLOCK_"_s;
    case u'M':
        return oneIn(2) ? meaning::tableName : u"A2"_s;
    default:
        return kind.isLower() ? oneOf(u"W5 W6"_s) : QString();
    }
}

QString RandomDrawing::operand(QChar kind) {
    const bool isBit = kind == u'B' || kind == u'C', isByte = kind == u'F' || kind == u'G';
    const bool isData = isByte || kind == u'W' || kind == u'V';
    const bool isResult = oneIn(3) && (findsResult() || oneIn(4));
    if (isBit && oneIn(8))
        return drawn::always;
    if (isResult && (isBit || isData))
        return isBit ? drawn::bit : drawn::data;
    if (isData && oneIn(25))
        return isByte ? anyRegister() : oneOf({drawn::a, drawn::x});
    return variable(kind);
}

QString RandomDrawing::anyRegister() {
    return m_usesHigh ? drawn::h : oneOf({drawn::a, drawn::x});
}

/// Else the build would refuse most of those who take it.
bool RandomDrawing::findsResult() const {
    if (m_drawing.isEmpty())
        return false;
    const QString &code = m_drawing.last().code;
    return !u"LP LE JP JZ LA LO WH SC SE PE LL CE ST RS TG QT MQ PS"_s.contains(code.first(2))
           && (m_goesOn || !meaning::hasEnabler(code));
}

DrawnBlock RandomDrawing::block(const QString &code) {
    DrawnBlock block{code};
    for (const QChar kind : code.sliced(2))
        block.operands += operand(kind);
    for (const auto &[operations, operand, kinds, choices] : specialOperands) {
        const int at = operand + meaning::hasEnabler(code);
        if (operations.contains(code.first(2)) && at < block.operands.size()
            && kinds.contains(code[2 + at]))
            block.operands[at] = oneOf(choices.toString());
    }
    return block;
}

void RandomDrawing::connect(Drawing &blocks, const QStringList &inputs) {
    for (DrawnBlock &block : blocks) {
        const QChar kind = block.code[2];
        const bool isCleared = block.code.startsWith(u"QT") || block.code.endsWith(u'J');
        const bool isNeeded = block.operands.value(1).startsWith(u"[["); // a register, by the next
        const bool isShared = block.operands.contains(drawn::item); // with the first of its items
        if ((kind == u'B' || kind == u'C') && !isCleared && !isNeeded && !isShared && oneIn(4))
            block.operands[0] = oneOf(inputs);
    }
}

bool RandomDrawing::makePlain(DrawnBlock &block) {
    bool changed = false;
    for (qsizetype i = 0; i < block.operands.size(); ++i) {
        QString &name = block.operands[i];
        const QChar kind = block.code[2 + i];
        if (kind != u'X'
            && (name.startsWith(u"[[") || name.startsWith(u'(') || name == drawn::always
                || meaning::isIndexed(name) || name == u"X1" || name == meaning::tableName
                || meaning::parts().contains(name) || meaning::temporaries().contains(name))) {
            name = variable(kind);
            changed = true;
        }
    }
    return changed;
}

QString RandomDrawing::anyCode() {
    const QStringList &codes = freeCodes()[below(int(freeCodes().size()))];
    const QString code = codes[below(int(codes.size()))];
    // Two of three codes have an enabler, which would leave little to run.
    return meaning::hasEnabler(code) && oneIn(2) ? codes[below(int(codes.size()))] : code;
}

QString RandomDrawing::withEnabler(const QString &code) {
    return oneIn(3) ? code.first(2) + oneOf(u"B C"_s) + code.sliced(2) : code;
}

void RandomDrawing::add(DrawnBlock block, bool goesOn) {
    if (goesOn && !m_drawing.isEmpty() && m_drawing.last().level < level::last)
        block.level = m_drawing.last().level + level::step;
    m_drawing += block;
}

void RandomDrawing::line() {
    for (int place = 0, count = 1 + below(3); place < count; ++place) {
        m_goesOn = place > 0;
        if (oneIn(10))
            call(place > 0);
        else
            add(block(anyCode()), place > 0);
        m_drawing.last().switchedOff = oneIn(20);
        if (u"MK MV MQ ST RS TG QT"_s.contains(m_drawing.last().code.first(2)))
            break; // nothing follows these
    }
    m_goesOn = false;
}

void RandomDrawing::call(bool goesOn) {
    QStringList call =
        oneOf(u"M_AAN:FXF M_AAN:GXG M_AAN:KXF M_AAN:FXB M_AAN:FXC M_AAN:CXF M_XXN:FXG M_XXN:BXC "
              "M_HHN:FXF M_HHN:GXG M_11N:FXF M_11N:GXG M_11N:WXW M_33N:KXG M_33N:DXW M_DDN:WXW "
              "M_CCN:BXB M_CCN:BXC M_BBN:BXC M_BBN:CXB M_AXA:FGXF M_XAA:FFXG M_HAH:FFXF M_1XX:FFXF "
              "M_X11:FGXF M_D1D:WWXW M_3D3:WDXW M_BCB:BBXB M_ACC:FBXC [[MAYOR]]:FFXF "
              "[[PARIDAD]]:FXB"_s)
            .split(u':');
    if (m_inModule)
        call[0].replace(u"M_AAN"_s, u"M_XXN"_s); // it would call itself
    const bool beginsWithBit = call[1].startsWith(u'B') || call[1].startsWith(u'C');
    DrawnBlock called = block(beginsWithBit ? u"MEB"_s + call[1] : withEnabler(u"ME"_s + call[1]));
    called.operands[called.operands.size() - 2] = call[0];
    add(called, goesOn);
}

void RandomDrawing::condition(int depth) {
    const bool behindOthers = oneIn(3);
    if (behindOthers)
        add(block(withEnabler(oneOf(u"ADFKF SBWWW MVFW"_s))));
    if (oneIn(3)) {
        add(block(withEnabler(oneOf(u"JPFA JZFA JPfA JZfA"_s))), behindOthers);
    } else if (oneIn(8)) {
        add(block(oneOf(u"JPBJ JPCJ"_s)));
    } else {
        add(block(oneOf(u"JPBA JPCA JPBA JPCA LABBA LACBA LOBCA LOCCA"_s)));
        for (int links = oneIn(2) ? 0 : below(4); links > 0; --links)
            add(block(oneOf(u"LAABA LAACA LOABA LOACA"_s)), true);
    }
    statements(1 + below(2), depth);
    if (oneIn(2)) {
        add({u"LEAA"_s});
        statements(below(3), depth);
    }
    add({u"LPAA"_s});
}

void RandomDrawing::loop(int depth) {
    const bool fixed = oneIn(2);
    const QString counter = u"{{:L1:} + !%1}"_s.arg(m_loops++ + (m_inState ? 2 : 3 * m_inRoutine));
    add({fixed ? u"WHKF"_s : u"WHFF"_s, {fixed ? oneOf(u"1 2 3 (UNO)"_s) : u"F6"_s, counter}});
    statements(1 + below(3), depth);
    add({u"WHAA"_s});
    --m_loops;
}

void RandomDrawing::selection() {
    DrawnBlock selector = block(withEnabler(oneOf(u"SCFA SCFJ"_s)));
    if (oneIn(2))
        selector.operands[selector.operands.size() - 2] = u"F6"_s;
    add(selector);
    QString code = oneOf(u"MKKF MKDW MVFF MVWW MVFW"_s);
    if (oneIn(3) && (m_hasSequence || !m_inRoutine))
        code = m_hasSequence ? oneOf(u"CEMM CCMM"_s) : u"LLBM"_s;
    m_sequence = below(2);
    const int shared = code.startsWith(u"MK") ? 1 : code.endsWith(u'M') ? 0 : below(2);
    for (int item = 0, count = 2 + below(2); item < count; ++item) {
        DrawnBlock copy{code};
        if (code == u"LLBM")
            copy.operands = {oneIn(2) ? drawn::always : variable(u'B'),
                             oneIn(3) ? u"M_BBN"_s : u"RUTINA"_s};
        else if (code.endsWith(u"MM"))
            copy = {code, {ofSequence(u"["_s), anyState()}};
        else
            for (const QChar kind : code.sliced(2))
                copy.operands += kind == u'F'   ? oneOf(u"F1 F2 F3"_s)
                                 : kind == u'W' ? oneOf(u"W1 W2 W3"_s)
                                                : variable(kind);
        if (item > 0)
            copy.operands[shared] = drawn::item;
        add(copy);
    }
    add({u"LPAA"_s});
}

QString RandomDrawing::ofSequence(const QString &prefix) const {
    return prefix + (m_sequence ? u"CICLO]"_s : u"PROCESO]"_s);
}

QString RandomDrawing::namedState() {
    return oneOf(m_sequence ? u"E3 E4 E5"_s : u"E0 E1 E2"_s);
}

QString RandomDrawing::anyState() {
    return oneIn(5) ? meaning::returnPrefix + QString::number(m_sequence + 1) + u">]"_s
                    : namedState();
}

DrawnBlock RandomDrawing::stateChange() {
    const QString code = oneOf(u"CEMM CEBMM CECMM CCMM CCBMM"_s);
    DrawnBlock change{code, {ofSequence(u"["_s), anyState()}};
    if (code.size() > 4)
        change.operands.prepend(operand(u'B'));
    return change;
}

/// When some time is over.
void RandomDrawing::endOfState() {
    m_sequence = m_ownSequence;
    DrawnBlock wait = block(oneOf(u"SDBKTFB SDBFTFB NDBKTFB NDCFTFB NLBDTWB FDBKTFB FDBFTFC"_s));
    if (wait.code.startsWith(u"SD") && u"IR"_s.contains(m_forms[m_sequence]))
        wait.operands[0] = ofSequence(meaning::startsPrefix);
    wait.operands.last() = drawn::bit;
    add(wait);
    if (oneIn(3))
        add({u"ANBBB"_s, {drawn::bit, variable(u'B'), drawn::bit}}, true);
    add({u"CEBMM"_s, {drawn::bit, ofSequence(u"["_s), anyState()}}, true);
}

void RandomDrawing::aboutStates() {
    if (m_inState && oneIn(2))
        return endOfState();
    m_sequence = below(2);
    const bool hasFlags = u"IR"_s.contains(m_forms[m_sequence]);
    switch (below(5)) {
    case 0:
        if (hasFlags)
            return add({u"MBBB"_s,
                        {ofSequence(oneIn(2) ? meaning::startsPrefix : meaning::endsPrefix),
                         variable(u'B')}});
        [[fallthrough]];
    case 1:
        if (oneIn(3)) {
            add({oneOf(u"GTGKP GTVDP"_s), {ofSequence(meaning::statePrefix), namedState()}});
            return add({oneOf(u"LTPKB LTPDC"_s), {{}, namedState(), operand(u'B')}}, true);
        }
        return add({oneOf(u"EQGKB GTGKC LTGKB EQVDC GTVDB LTVDC"_s),
                    {ofSequence(meaning::statePrefix), namedState(), operand(u'B')}});
    case 2:
        if (hasFlags && !m_inRoutine)
            return add({u"PEMM"_s, {ofSequence(u"["_s), namedState()}});
        [[fallthrough]];
    default:
        add(stateChange());
    }
}

/// A block that prepares an operand, and one that uses it.
void RandomDrawing::idiom() {
    const auto use = [this](const QString &name, QStringView kinds) {
        for (;;) {
            DrawnBlock user = block(anyCode());
            const int at = below(int(user.operands.size()));
            if (kinds.contains(user.code[2 + at]) && user.operands[at] != u"L2") {
                user.operands[at] = name;
                add(user);
                return;
            }
        }
    };
    switch (below(7)) {
    case 0:
    case 1:
        if (!m_usesHigh) {
            add({oneOf(u"MVFF MVFW"_s), {u"F6"_s, drawn::x}});
            return use(oneOf(u"{{:A1:},X} {{:A1:},X} {{:W3:},X} {{:X1:},X} {{:TABLA:},X}"_s),
                       u"FG");
        }
        [[fallthrough]];
    case 2: {
        const QString kept = anyRegister();
        add({u"MVFF"_s, {variable(u'F'), kept}});
        if (oneIn(2))
            line();
        return use(kept, u"FG");
    }
    case 3:
        add({u"MVWW"_s, {u"W5"_s, drawn::data}});
        return use(drawn::data, u"fgwv");
    case 4: {
        const QString flag = oneIn(2) ? drawn::carry : meaning::zeroName;
        add({oneOf(u"STBB RSBB"_s), {drawn::always, flag}});
        return use(flag, u"BC");
    }
    case 5:
        add(block(oneOf(u"GTFFP GTFKP GTWWP GTWDP"_s)));
        return add(block(oneOf(u"LTPFB LTPKC LTPWC LTPDB"_s)), true);
    default:
        const QString kind = oneOf(u"F W"_s);
        add(block(u"PS"_s + kind + u'X'));
        line();
        add(block(u"PUX"_s + kind));
    }
}

void RandomDrawing::statements(int count, int depth) {
    for (int i = 0; i < count; ++i) {
        const int choice = below(24);
        if (choice < 4 && depth < deepest)
            condition(depth + 1);
        else if (choice == 4 && depth < deepest)
            loop(depth + 1);
        else if (choice == 5)
            selection();
        else if (choice == 6 && (!m_inRoutine || m_inState))
            add({oneOf(u"LLBM LLCM"_s), {operand(u'B'), u"RUTINA"_s}});
        else if (choice >= 7 && choice < 10)
            idiom();
        else if (choice >= 14 && choice < 17 && m_hasSequence)
            aboutStates();
        else if (choice >= 10 && choice < 14 && m_loops > 0)
            add(block(oneOf(u"WHBA WHCA"_s)));
        else
            line();
    }
}

DrawnBlock RandomDrawing::calculation(const QString &from, const QString &to) {
    return {oneOf(u"ADFKF SBFKF ALFKF XLFKG"_s), {from, variable(u'K'), to}};
}

Drawing RandomDrawing::module() {
    const QString kept = oneOf(u"F1 F2 F3"_s);
    m_inRoutine = m_inModule = true;
    add(calculation(drawn::data, kept));
    for (int part = below(3); part >= 0; --part)
        if (oneIn(3))
            condition(deepest);
        else
            line();
    add(calculation(kept, drawn::a));
    m_inRoutine = m_inModule = false;
    return std::exchange(m_drawing, {});
}

Drawing RandomDrawing::furtherTask() {
    m_inRoutine = false;
    statements(2 + below(3), 0);
    return std::exchange(m_drawing, {});
}

meaning::Program RandomDrawing::program(bool forInterrupt) {
    meaning::Program program;
    m_hasSequence = oneIn(2);
    m_usesHigh &= !forInterrupt; // its parts come from several of these
    m_forms = oneOf(u"I R S C"_s) + oneOf(u"I R S C"_s);
    program.forms = m_forms;
    statements(2 + below(3), 0);
    for (const QString &sequence : {u"[PROCESO]"_s, u"[CICLO]"_s}) {
        if (m_hasSequence)
            add({u"SEMA"_s, {sequence, u"SEL ESTADO"_s}});
        statements(1 + below(2), 0);
    }
    program.task = std::exchange(m_drawing, {});

    m_inRoutine = m_inState = true; // what they call themselves is the task's
    for (int state = 0; state < 6; ++state) {
        m_ownSequence = state / 3;
        if (m_hasSequence)
            statements(1 + below(2), 1);
        program.states += std::exchange(m_drawing, {});
    }
    m_inState = false;
    m_hasSequence &= !forInterrupt;
    statements(1 + below(2), 1);
    program.routine = std::exchange(m_drawing, {});
    if (oneIn(2))
        program.module = {calculation(drawn::data, drawn::a)};
    return program;
}
