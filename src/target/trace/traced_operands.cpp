#include "target/trace/traced_operands.h"

#include "build/assembler/listing.h"
#include "build/resources/prepared.h"
#include "build/resources/state_machines.h"
#include "platform/numbers.h"
#include "target/trace/frame_values.h"

namespace {

/// The kinds of the trace map; those below a byte are its bits.
enum TraceKind { FirstBit = 1, Byte = 9, HexadecimalWord, Word, FirstState };

/// The state registers, in the order of their kinds.
constexpr struct {
    QChar letter;
    int length;
    bool hasFlags; ///< two, above the state
} stateRegisters[] = {{u'I', 1, true}, {u'R', 2, true}, {u'S', 2, false}, {u'K', 1, false}};

QString hexadecimalText(const QByteArray &frame, int offset, int length) {
    const QString value = valueText(frame, offset, {length});
    return value.isEmpty() ? value : hexadecimal(wholeNumber(value), 2 * length);
}

} // namespace

TracedOperands::TracedOperands(const Sistema61 &sistema, const Prepared &prepared)
    : m_sistema(sistema),
      m_range(sistema, prepared.trace),
      m_aliases(prepared.aliases),
      m_states(prepared.Estados) {}

void TracedOperands::match(const SheetTrace::Sides &operands) {
    m_inputs = matches(operands.inputs, Side::Input);
    m_outputs = matches(operands.outputs, Side::Output);
}

SheetTrace::Sides TracedOperands::values(const QByteArray &frame) const {
    const auto valuesOf = [&](const QList<Match> &side) {
        QList<SheetTrace::Entry> entries;
        for (const Match &match : side)
            if (const QString value = text(match, frame); !value.isEmpty())
                entries.append({value, match.y});
        return entries;
    };
    return {valuesOf(m_inputs), valuesOf(m_outputs)};
}

QList<TracedOperands::Match> TracedOperands::matches(const QList<SheetTrace::Entry> &operands,
                                                     Side side) const {
    constexpr int typeLength = 3;
    constexpr QStringView wordLetters = u"WV";
    QList<Match> found;
    for (const SheetTrace::Entry &entry : operands) {
        const QString operand = trim(entry.text);
        if (operand.size() <= typeLength)
            continue;
        std::optional<Match> match = find(operand.chopped(typeLength), side);
        if (!match)
            continue;
        const QChar letter = operand.last(typeLength).at(1);
        // A small letter: the variable holds the address of the operand.
        if (match->kind >= Byte && (wordLetters.contains(letter) || letter.isLower()))
            match->kind = Word;
        match->y = entry.y;
        found.append(*match);
    }
    return found;
}

std::optional<TracedOperands::Match> TracedOperands::find(const QString &name, Side side) const {
    const TracedVariable *variable = m_range.named(name);
    int bit = -1;
    if (!variable) {
        QString real = Aliastoreal(m_aliases, name).text.remove(extendedMark.toString());
        if (mid(real, 2, 1) == u",") { // "3,DAT02_"
            bit = wholeNumber(left(real, 1));
            real = mid(real, 3);
        }
        variable = m_range.labelled(real);
    }
    if (!variable)
        return {};
    Match match{m_range.offsetOf(*variable), bit < 0 ? variable->kind : FirstBit + bit};
    if (side == Side::Input) // "ESTD3_"
        match.sequence = wholeNumber(mid(variable->source, 5, 1));
    return match;
}

QString TracedOperands::text(const Match &match, const QByteArray &frame) const {
    if (match.kind >= FirstBit && match.kind < Byte)
        return valueText(frame, match.offset, {.bit = match.kind - FirstBit});
    if (match.kind == Byte || match.kind == Word)
        return valueText(frame, match.offset, {match.kind == Word ? 2 : 1});
    if (match.sequence >= 0 && match.kind >= FirstState
        && match.kind - FirstState < std::ssize(stateRegisters))
        return stateText(match, frame);
    return hexadecimalText(frame, match.offset, match.kind == HexadecimalWord ? 2 : 1);
}

QString TracedOperands::stateText(const Match &match, const QByteArray &frame) const {
    constexpr char belowFlags = 0x3F;
    const auto &[letter, length, hasFlags] = stateRegisters[match.kind - FirstState];
    QByteArray bytes = frame.mid(match.offset, length);
    if (bytes.size() < length)
        return {};
    if (hasFlags)
        bytes[0] = char(bytes[0] & belowFlags);
    const QString name = stateAt(m_states, letter, countingSequence(m_sistema, match.sequence),
                                 wholeNumber(valueText(bytes, 0, {length})));
    return u'.' + zeroPadded(int(name.size()), 2) + name;
}
