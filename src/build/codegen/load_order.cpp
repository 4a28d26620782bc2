#include "build/codegen/load_order.h"

#include "build/codegen/instructions.h"
#include "build/resources/alias_table.h"

#include <algorithm>
#include <span>

namespace {

/// What an input may stand in and a load may change.
enum Register {
    None = 0,
    A = 1,
    X = 2,
    H = 4,
    Carry = 8,
    Flags = 16, ///< zero, negative and overflow, which nearly every instruction sets
    Bit = 32    ///< the bit accumulator
};

constexpr struct {
    const char *mnemonic;
    int changes;
    int beyondDirectPage = None; ///< what it changes besides when its operand lies there
} effects[] = {
    {"LDA", A | Flags},
    {"TXA", A},
    {"PULA", A},
    {"CLRA", A | Flags},
    {"DECA", A | Flags},
    {"COMA", A | Flags | Carry},
    {"LDX", X | Flags},
    {"TAX", X},
    {"PULX", X},
    {"CLRX", X | Flags},
    {"DECX", X | Flags},
    {"COMX", X | Flags | Carry},
    {"CLRH", H | Flags},
    {"PULH", H},
    {"LDHX", H | X | Flags},
    {"STHX", Flags},
    {"STA", Flags},
    {"STX", Flags},
    {"MOV", Flags, A},
    {"COM", Flags | Carry},
    {"CLC", Carry},
    {"SEC", Carry},
    {"BRCLR", Carry, A | Flags},
    {"BRSET", Carry, A | Flags},
    {"BCLR", Bit},
    {"BSET", Bit},
};

int changes(const QString &code) {
    int changed = None;
    for (const QString &line : code.split(u"\r\n"_s)) {
        const QString mnemonic = line.section(u'\t', 2, 2);
        for (const auto &effect : effects) {
            if (mnemonic != QLatin1StringView(effect.mnemonic))
                continue;
            changed |= effect.changes;
            if (line.contains(extendedMark))
                changed |= effect.beyondDirectPage;
            if (line.contains(u"X+"))
                changed |= H | X;
        }
    }
    return changed;
}

struct Place {
    const char *letters;
    int registers;
};
/// Where a byte or a word stands, and where a module wants its inputs.
constexpr Place places[] = {{"A", A}, {"X", X}, {"H", H}, {"DI", H | X}, {"B", Bit}, {"C", Carry}};
/// What tells whether a condition holds. No load changes the half carry and the interrupt signals.
constexpr Place conditions[] = {
    {"Bb", Bit}, {"Cc", Carry}, {"Ll", Carry | Flags}, {"ZzNnVvUu", Flags}};

int registersOf(std::span<const Place> table, QChar letter) {
    for (const Place &place : table)
        if (QLatin1StringView(place.letters).contains(letter))
            return place.registers;
    return None;
}

int reads(const ModuleInput &input) {
    if (isPlaceholder(input.operand))
        return registersOf(input.bit ? std::span<const Place>(conditions) : places,
                           placeOf(input.operand));
    if (input.operand == u"0,FLAG0_")
        return Bit;
    return input.operand.contains(u",X") ? H | X : None;
}

/// No load destroys an input that came before, but for a place that the module declares twice, or a
/// register that a later one reads.
bool works(const QList<ModuleInput> &inputs) {
    for (qsizetype i = 1; i < inputs.size(); ++i) {
        const ModuleInput &later = inputs[i];
        const int besides = changes(later.code) & ~registersOf(places, later.place);
        for (const ModuleInput &earlier : inputs.first(i))
            if ((besides & registersOf(places, earlier.place))
                || (changes(earlier.code) & reads(later)))
                return false;
    }
    return true;
}

/// The order in which loads disturb one another least: H is loaded through X, bits cost the carry.
bool beforeOther(const ModuleInput &one, const ModuleInput &other) {
    const QString order = u"13HDXABC"_s;
    return order.indexOf(one.place) < order.indexOf(other.place);
}

QString joined(const QList<ModuleInput> &inputs) {
    QStringList code;
    for (const ModuleInput &input : inputs)
        code += input.code;
    return joinLines(code);
}

} // namespace

std::optional<QString> inLoadOrder(QList<ModuleInput> inputs) {
    if (works(inputs))
        return joined(inputs);
    std::stable_sort(inputs.begin(), inputs.end(), beforeOther);
    do {
        if (works(inputs))
            return joined(inputs);
    } while (std::next_permutation(inputs.begin(), inputs.end(), beforeOther));
    return std::nullopt;
}
