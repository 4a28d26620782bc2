#include "build/codegen/known_values.h"

#include "build/codegen/extended_instruction.h"
#include "build/codegen/instructions.h"
#include "build/resources/alias_table.h"
#include "platform/numbers.h"

#include <QStringBuilder>

#include <algorithm>

namespace {

constexpr QStringView yes = u"1", no = u"0", numberMark = u"#!";

constexpr QChar registerMark = u'@';
constexpr Registers registers[] = {reg::a, reg::x, reg::h, reg::carry, reg::halfCarry, reg::flags};
QString nameOf(Registers one) {
    return registerMark + decimal(int(one));
}

bool isAmong(QStringView mnemonics, QStringView one) {
    return mnemonics.contains(QString(u' ' + one.toString() + u' '));
}

/// The operand without the label that a branch leads to.
QString dataOf(const AssemblyLine &instruction) {
    const QString operand = instruction.operand.toString().remove(extendedMark.toString());
    const bool branches = isAmong(u" BRSET BRCLR DBNZ ", instruction.mnemonic);
    return branches ? operand.first(std::max<qsizetype>(0, operand.lastIndexOf(u','))) : operand;
}

bool isBit(QStringView place) {
    return place.indexOf(u',') == 1 && place.front().isDigit();
}

constexpr QStringView scratchLabels[] = {u"FLAG0_", u"FLAG1_", u"ACUM", u"AUX", u"REG"};

} // namespace

bool isScratch(QStringView place) {
    return std::ranges::any_of(scratchLabels,
                               [place](QStringView one) { return place.contains(one); });
}

/// The other bits of a bit's byte are other places.
bool speaksOf(QStringView text, QStringView place) {
    QStringView label = place.sliced(place.indexOf(u',') + 1);
    if (label.startsWith(u'{')) // "{DAT00_ + 1}"
        label = label.sliced(1).split(u' ').front();
    for (qsizetype at = text.indexOf(label); at >= 0; at = text.indexOf(label, at + 1))
        if (!isBit(place) || at < 2 || text[at - 1] != u',' || text[at - 2] == place.front())
            return true;
    return false;
}

QString changedPlace(const AssemblyLine &instruction) {
    constexpr QStringView stores =
        u" STA STX STHX MOV CLR INC DEC COM NEG ASL ASR LSL LSR ROL ROR DBNZ BSET BCLR ";
    if (!isAmong(stores, instruction.mnemonic))
        return {};
    const QString data = dataOf(instruction);
    return instruction.mnemonic == u"MOV" ? data.sliced(data.lastIndexOf(u',') + 1) : data;
}

QString secondByte(const AssemblyLine &instruction, const SecondBytes &all) {
    const QString changed = changedPlace(instruction),
                  place = changed.isEmpty() ? dataOf(instruction) : changed;
    if (instruction.mnemonic.endsWith(u"HX"))
        return all.value(place);
    const bool isBehind = place.startsWith(u'{') && place.endsWith(u" + 1}");
    return isBehind ? all.value(place.sliced(1).section(u' ', 0, 0)) : QString();
}

void KnownValues::learn(const QString &place, const QString &value) {
    constexpr qsizetype longest = 300;
    if (value.isEmpty() || value.size() > longest)
        m_values.remove(place);
    else
        m_values.insert(place, value);
}

void KnownValues::forget(const QString &place) {
    m_values.removeIf([&place](const auto &entry) {
        return speaksOf(entry.key(), place) || speaksOf(entry.value(), place);
    });
}

void KnownValues::forgetScratch() {
    for (const Registers one : registers)
        m_values.remove(nameOf(one));
    for (const QStringView one : scratchLabels)
        forget(one.toString());
}

void KnownValues::keepAnswersTo(const QSet<QString> &questions) {
    m_values.removeIf([&questions](const auto &entry) {
        return !entry.key().startsWith(registerMark) && !questions.contains(entry.key());
    });
}

void KnownValues::keepCommon(const KnownValues &other) {
    m_values.removeIf(
        [&other](const auto &entry) { return other.m_values.value(entry.key()) != entry.value(); });
}

/// What the instruction leaves in the registers. Empty when it is not known.
QString KnownValues::result(const CodeLine &line, const AssemblyLine &instruction) const {
    const QString operand = dataOf(instruction);
    if (operand.contains(u",X") || operand.startsWith(u"X,") || operand.contains(u",SP"))
        return {};
    if (isAmong(u" LDA LDX ", instruction.mnemonic))
        return valueOf(operand);
    QStringList inputs;
    if (!operand.isEmpty())
        inputs += valueOf(operand);
    for (const Registers one : registers)
        if (line.effects.reads & one) {
            inputs += m_values.value(nameOf(one));
            if (inputs.back().isEmpty())
                return {};
        }
    return instruction.mnemonic % u'(' % inputs.join(u' ') % u')';
}

/// What it leaves in memory.
QString KnownValues::stored(const AssemblyLine &instruction) const {
    const QString mnemonic = instruction.mnemonic.toString(), data = dataOf(instruction);
    if (mnemonic == u"STA" || mnemonic == u"STX")
        return m_values.value(nameOf(mnemonic == u"STA" ? reg::a : reg::x));
    if (mnemonic == u"MOV" && data.startsWith(numberMark))
        return data.section(u',', 0, 0);
    if (mnemonic == u"DBNZ" && countIn(data) > 0)
        return numberMark % decimal(countIn(data) - 1);
    return mnemonic == u"BSET" ? yes.toString() : mnemonic == u"BCLR" ? no.toString() : QString();
}

void KnownValues::work(const CodeLine &line, const AssemblyLine &instruction) {
    const QString place = changedPlace(instruction), inMemory = stored(instruction),
                  inRegisters = line.effects.stack == Effects::Stack::Pull
                                    ? QString()
                                    : result(line, instruction);
    for (const Registers one : registers)
        if (line.effects.changes & one)
            learn(nameOf(one), inRegisters);
    // Whoever takes the address of a variable may change it there.
    if (const QString data = dataOf(instruction);
        data.size() > 1 && data[0] == u'#' && (data[1].isLetter() || data[1] == u'{'))
        forget(data.sliced(1));
    if (place.isEmpty())
        return;
    const bool isInArray = place.endsWith(u",X") && (place[0].isLetter() || place[0] == u'{');
    forget(isInArray ? place.chopped(2) : place);
    if (!speaksOf(inMemory, place))
        learn(place, inMemory);
}

/// The turns that a loop still has to make; 0 when it is not known.
int KnownValues::countIn(const QString &place) const {
    const QString value = valueOf(place);
    return value.startsWith(numberMark) ? wholeNumber(value.sliced(numberMark.size())) : 0;
}

/// The same for a branch and for its opposite, which the answer tells apart.
KnownValues::Test KnownValues::testOf(const CodeLine &line, const AssemblyLine &instruction) const {
    const QString operand = dataOf(instruction), mnemonic = instruction.mnemonic.toString();
    if (isBit(operand))
        return {operand, mnemonic == u"BRCLR"};
    if (line.effects.lasting)
        return {};
    const QString opposite = oppositeBranch(mnemonic);
    const bool isOpposite = !opposite.isEmpty() && opposite < mnemonic;
    QString text = isOpposite ? opposite : mnemonic;
    for (const Registers one : registers)
        if (line.effects.reads & one) {
            const QString value = m_values.value(nameOf(one));
            if (value.isEmpty())
                return {};
            text += u' ' + value;
        }
    return {text, isOpposite};
}

QString KnownValues::questionOf(const CodeLine &line, const AssemblyLine &instruction) const {
    return instruction.mnemonic == u"DBNZ" ? dataOf(instruction) : testOf(line, instruction).text;
}

std::optional<bool> KnownValues::outcomeOf(const CodeLine &line,
                                           const AssemblyLine &instruction) const {
    if (line.effects.flow == Effects::Flow::Jump)
        return true;
    if (instruction.mnemonic == u"DBNZ" && countIn(dataOf(instruction)) > 0)
        return countIn(dataOf(instruction)) > 1;
    const auto [test, isOpposite] = testOf(line, instruction);
    const auto known = m_values.constFind(test);
    if (known == m_values.cend() || (*known != yes && *known != no))
        return {};
    return (*known == yes) != isOpposite;
}

void KnownValues::learnOutcome(const CodeLine &line, const AssemblyLine &instruction, bool taken) {
    if (const auto [test, isOpposite] = testOf(line, instruction); !test.isEmpty())
        learn(test, (taken != isOpposite ? yes : no).toString());
}
