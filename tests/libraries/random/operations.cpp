#include "libraries/random/operations.h"

#include <algorithm>
#include <bit>

namespace meaning {

namespace {

// --- Arithmetic ---

/// As the processor corrects a sum of two decimal digits each.
int decimalSum(int a, int b, int carry) {
    const int sum = a + b + carry;
    const bool high = sum > 0x99, low = (a & 15) + (b & 15) + carry > 9;
    return ((sum + 6 * low + 0x60 * high) & 0xFF) | high << 8;
}

void addOrSubtract(Operands &o, bool adds) {
    const int a = o.value(0), b = o.value(1), carry = o.isNegated(0) && o.overflow();
    int sum = adds ? a + b + carry : a - b - carry;
    if (o.isNegated(2))
        sum = adds ? decimalSum(a, b, carry) : decimalSum(a, (0x99 - b) & 0xFF, !carry) ^ 0x100;
    o.result(sum);
    o.overflow(sum < 0 || sum > o.ones(2));
}

void divide(Operands &o, bool givesRemainder) {
    const int a = o.value(0), b = o.value(1), remainder = b == 0 ? 0xFF : a % b;
    if (!givesRemainder && !o.isWord(1) && !o.isNegated(2))
        o.machine.byte(o.machine.addresses[remainderName]) = remainder;
    o.result(givesRemainder ? remainder : b == 0 ? 0xFFFF : a / b);
    o.overflow(b == 0);
}

void limited(Operands &o, int value) {
    o.result(std::clamp(value, -0x8000, 0x7FFF));
}

void divideFractions(Operands &o) {
    const int a = o.withSign(0), b = o.withSign(1);
    limited(o, b != 0 ? a * 256 / b : a < 0 ? -0x8000 : 0x7FFF);
}

// --- Bits ---

void shiftIn(Operands &o, bool fromLeft) {
    const int bit = o.in(0), value = o.value(1), highest = o.ones(1) / 2 + 1;
    o.result(fromLeft ? value >> 1 | bit * highest : value << 1 | bit);
    o.overflow(value & (fromLeft ? 1 : highest));
}

void shift(Operands &o, bool left) {
    const int places = std::min(o.value(0), 16);
    o.result(left ? int(unsigned(o.value(1)) << places) : o.value(1) >> places);
}

/// The first operand stays for the next block.
void compared(Operands &o, bool holds) {
    o.leaveData(o.value(0), o.isWord(0));
    if (o.kind(2) == u'P')
        o.machine.bit = holds;
    else
        o.out(holds);
}

void upperEnd(Operands &o) {
    if (!o.machine.data || !o.machine.bit)
        throw NoResult();
    const int value = *o.machine.data;
    o.leaveData(value & o.ones(1), o.isWord(1));
    o.out(*o.machine.bit && value <= o.value(1));
}

void edge(Operands &o, bool ofBothKinds) {
    const int now = o.in(0), before = o.value(1);
    o.store(1, now);
    o.out(now != before && (now || ofBothKinds));
}

// --- Times: input, time, clock, counter, output ---

void delay(Operands &o, bool counts) {
    const int time = o.value(1);
    const int count = counts ? std::min(o.value(3) + o.machine.tick, o.ones(3)) : 0;
    o.store(3, count);
    o.out(counts && count >= time);
}

void hold(Operands &o) {
    const int left = o.in(0) ? o.value(1) : std::max(o.value(3) - o.machine.tick, 0);
    o.store(3, left);
    o.out(o.in(0) || left > 0);
}

/// Answers whether the counter starts again.
bool countRound(Operands &o, int counter, int limit) {
    const int count = (o.value(counter) + 1) & 0xFF;
    o.store(counter, count >= limit ? 0 : count);
    return count >= limit;
}

void pulses(Operands &o) {
    if (!o.in(0))
        o.store(3, 0);
    o.out(o.in(0) && o.machine.tick && countRound(o, 3, o.value(1)));
}

void oscillate(Operands &o) {
    if (o.machine.tick)
        countRound(o, 3, o.value(1));
    o.out(o.value(3) < o.value(0));
}

void onePulse(Operands &o) {
    int count = o.value(3);
    if (count == 0) {
        o.store(3, o.in(0));
        o.out(o.in(0));
        return;
    }
    const int time = o.value(1);
    const bool wasOver = count > time || count == 0xFF;
    count += !wasOver && o.machine.tick;
    const bool isOver = wasOver || count > time;
    o.store(3, isOver ? (o.in(0) ? 0xFF : 0) : count);
    o.out(!isOver);
}

// --- Memory ---

/// A byte goes straight between X or H and a variable, and A keeps what it has. The last result may
/// be there, too.
void leaveCopy(Operands &o, int value) {
    const auto isIndex = [&o](int i) { return o.name(i) == drawn::x || o.name(i) == drawn::h; };
    const std::optional<int> a = o.machine.a;
    const bool staysInX = o.kind(1) == u'F' && !o.name(1).startsWith(u"[[") && !isIndexed(o.name(1))
                          && (isIndex(0) || o.name(0) == drawn::data);
    o.leave(1, value);
    if (isIndex(1) && !o.name(0).startsWith(u"[["))
        o.machine.a = a;
    else if (staysInX && a != o.machine.a)
        o.machine.a = isIndex(0) ? a : std::nullopt;
}

/// Of the copies that end a line, that of a byte between two variables leaves no result.
void copy(Operands &o) {
    const auto isPlain = [&o](int i) {
        return (o.kind(i) == u'F' || o.kind(i) == u'K') && !o.name(i).startsWith(u"[[")
               && !isIndexed(o.name(i));
    };
    const int value = o.isNegated(1) ? ~o.value(0) : o.value(0);
    if (o.isWord(0) != o.isWord(1)) {
        o.machine.bit = 1;
        leaveCopy(o, value);
    } else if (isPlain(0) && isPlain(1)) {
        o.store(1, value);
    } else {
        leaveCopy(o, value);
    }
}

void fillOrCopy(Operands &o) {
    const int count = o.value(1), to = o.address(2);
    const int from = o.kind(0) == u'K' ? -1 : o.address(0);
    QList<int> bytes;
    for (int i = 0; i < count; ++i)
        bytes += from < 0 ? o.value(0) : o.machine.byte(from + i);
    for (int i = 0; i < count; ++i)
        o.machine.byte(to + i) = bytes[i];
}

/// The first byte of the array counts the others.
void putOrTake(Operands &o, bool takesOldest) {
    Machine &machine = o.machine;
    const bool puts = o.kind(0) == u'F';
    const int array = o.address(puts ? 2 : 0), count = machine.byte(array);
    const bool works = puts ? count < o.value(1) : count > 0;
    const int value = puts    ? o.value(0)
                      : works ? machine.byte(array + (takesOldest ? 1 : count))
                              : 0;
    if (works && puts) {
        machine.byte(array + ++machine.byte(array)) = value;
    } else if (works) {
        for (int i = 1; takesOldest && i < count; ++i)
            machine.byte(array + i) = machine.byte(array + i + 1);
        --machine.byte(array);
        o.store(2, value);
    }
    o.leaveData(value, false);
    machine.bit = works;
}

QByteArray textAt(Operands &o, int i) {
    QByteArray text;
    for (int at = o.address(i); o.machine.byte(at) != 0; ++at)
        text += char(o.machine.byte(at));
    return text;
}

// --- Conversions ---

int digitOf(int character) {
    return (character + (character & 0x40 ? 9 : 0)) & 15;
}

int characterOf(int digit) {
    return "0123456789ABCDEF"[digit & 15];
}

int swapped(int byte) {
    return (byte << 4 | byte >> 4) & 0xFF;
}

void fromCharacters(Operands &o) {
    const int text = o.value(0);
    o.result(o.isWord(0)      ? digitOf(text >> 8) << 4 | digitOf(text)
             : o.isNegated(0) ? digitOf(text) << 4 | (o.value(1) & 15)
                              : digitOf(text));
}

void toCharacters(Operands &o) {
    const int byte = o.isNegated(0) ? swapped(o.value(0)) : o.value(0);
    o.result(characterOf(byte >> 4) << 8 | characterOf(byte));
}

// --- Calls ---

/// Its output is the input that stands in the same place; only M_AAN has blocks.
int calledModule(Operands &o, int module) {
    const QString places = o.name(module).sliced(2);
    const int cell = o.machine.addresses[remainderName];
    QList<int> inputs;
    for (int i = 0; i < module; ++i)
        inputs += o.in(i);
    if (const int i = int(places.first(module).indexOf(u'1')); i >= 0)
        o.machine.byte(cell) = inputs[i] >> (o.isWord(i) ? 8 : 0);
    const int source = int(places.indexOf(places[module])), output = module + 1;
    if (o.machine.module && places == u"AAN") {
        const int a = o.isBit(0) ? inputs[0] * 0xFF : inputs[0] & 0xFF;
        inputs[0] = o.machine.module(a);
        return o.isBit(output) ? inputs[0] == 0 : inputs[0];
    }
    const bool isRegister = places[module] == u'A' || places[module] == u'X';
    // A boolean is all ones in a register, but a register is a true output when it is zero.
    if (isRegister && o.isBit(output))
        return inputs[source] == 0;
    return isRegister && o.isBit(source) ? inputs[source] * 0xFF : inputs[source];
}

int editableDevice(Operands &o, const QString &name) {
    const int first = o.value(0);
    if (o.name(0).startsWith(u"[["))
        o.machine.byte(o.machine.addresses[remainderName]) = first;
    return name == u"[[MAYOR]]" ? std::max(first, o.value(1)) : std::popcount(unsigned(first)) & 1;
}

void call(Operands &o) {
    const int called = o.count() - 2;
    o.out(o.name(called).startsWith(u"M_") ? calledModule(o, called)
                                           : editableDevice(o, o.name(called)));
    o.machine.forgetRegisters();
}

} // namespace

const QMap<QString, std::function<void(Operands &)>> &operations() {
    using O = Operands &;
    const auto isRange = [](O o) { return o.kind(2) == u'P'; };
    static const QMap<QString, std::function<void(O)>> all{
        {u"AN"_s, [](O o) { o.out(o.in(0) && o.in(1)); }},
        {u"OR"_s, [](O o) { o.out(o.in(0) || o.in(1)); }},
        {u"XR"_s, [](O o) { o.out(o.in(0) ^ o.in(1)); }},
        {u"MB"_s, [](O o) { o.out(o.in(0)); }},
        {u"AL"_s, [](O o) { o.out(o.in(0) & o.in(1)); }},
        {u"OL"_s, [](O o) { o.out(o.in(0) | o.in(1)); }},
        {u"XL"_s, [](O o) { o.out(o.in(0) ^ o.in(1)); }},
        {u"FL"_s, [](O o) { edge(o, false); }},
        {u"FC"_s, [](O o) { edge(o, true); }},
        {u"AB"_s,
         [](O o) {
             const bool any = o.in(0) & o.value(1);
             o.leaveData(o.isWord(0) ? o.value(0) : o.in(0), o.isWord(0));
             o.out(any);
         }},
        {u"ST"_s, [](O o) { o.store(0, 1); }},
        {u"RS"_s, [](O o) { o.store(0, 0); }},
        {u"QT"_s, [](O o) { o.store(0, 1); }},
        {u"TG"_s, [](O o) { o.store(0, !o.value(0)); }},

        {u"ND"_s, [](O o) { delay(o, o.in(0)); }},
        {u"NL"_s, [](O o) { delay(o, o.in(0)); }},
        {u"SD"_s, [](O o) { delay(o, !o.in(0)); }},
        {u"FD"_s, hold},
        {u"PL"_s, pulses},
        {u"OS"_s, oscillate},
        {u"NR"_s, onePulse},
        {u"RT"_s, [](O o) { o.out(o.isEnabled() && countRound(o, 0, o.value(1))); }},

        {u"MK"_s, copy},
        {u"MV"_s, copy},
        {u"MX"_s,
         [](O o) {
             o.machine.bit = 1;
             leaveCopy(o, o.isNegated(1) ? ~o.value(0) : o.value(0));
         }},
        {u"MQ"_s, fillOrCopy},
        {u"PG"_s, [](O o) { o.result((o.value(0) & o.value(1)) | (o.value(2) & ~o.value(1))); }},
        {u"MT"_s,
         [](O o) {
             const int at = o.address(1) + o.value(0) * (1 + o.isWord(2));
             o.result(o.isWord(2) ? o.machine.word(at) : o.machine.byte(at));
         }},
        {u"CF"_s, [](O o) { o.result(o.address(1) + o.value(0) * o.value(2)); }},
        {u"CC"_s, [](O o) { o.result(o.value(0) + o.value(1) * o.value(2)); }},
        {u"DS"_s, [](O o) { putOrTake(o, true); }},
        {u"DC"_s,
         [](O o) {
             if (o.count() == 3)
                 putOrTake(o, false);
             else
                 o.result(o.in(0) < 16 ? 1 << o.in(0) : 0);
         }},
        {u"PS"_s, [](O o) { o.machine.stack += o.value(0); }},
        {u"PU"_s, [](O o) { o.result(o.machine.stack.takeLast()); }},

        {u"GT"_s, [=](O o) { compared(o, o.value(0) + isRange(o) > o.value(1)); }},
        {u"LT"_s,
         [](O o) { o.kind(0) == u'P' ? upperEnd(o) : compared(o, o.value(0) < o.value(1)); }},
        {u"EQ"_s, [](O o) { compared(o, o.value(0) == o.value(1)); }},
        {u"BN"_s, [](O o) { compared(o, o.withSign(0) < o.withSign(1)); }},
        {u"EI"_s,
         [](O o) {
             const bool set = o.value(0) >> (o.value(1) & 15) & 1;
             o.kind(1) == u'K' ? compared(o, set) : o.out(set);
         }},
        {u"EN"_s, [](O o) { o.out((o.value(0) >> 4 * o.isNegated(0) & 15) == (o.value(1) & 15)); }},
        {u"ES"_s, [](O o) { o.out(textAt(o, 0) == textAt(o, 1)); }},
        {u"EC"_s, [](O o) { o.out(textAt(o, 1).contains(textAt(o, 0))); }},

        {u"AD"_s, [](O o) { addOrSubtract(o, true); }},
        {u"SB"_s, [](O o) { addOrSubtract(o, false); }},
        {u"SZ"_s,
         [](O o) {
             const int difference = o.value(0) - o.value(1);
             o.result(std::max(difference, 0));
             o.overflow(difference < 0);
         }},
        {u"MU"_s,
         [](O o) {
             const int product = o.value(0) * o.value(1);
             o.result(product);
             if (!o.isWord(2))
                 o.overflow(product > 0xFF);
         }},
        {u"DI"_s, [](O o) { divide(o, false); }},
        {u"DV"_s, [](O o) { divide(o, false); }},
        {u"RN"_s, [](O o) { divide(o, true); }},
        {u"FA"_s, [](O o) { limited(o, o.withSign(0) + o.withSign(1)); }},
        {u"FS"_s, [](O o) { limited(o, o.withSign(0) - o.withSign(1)); }},
        {u"FM"_s, [](O o) { limited(o, o.withSign(0) * o.withSign(1) / 256); }},
        {u"FQ"_s, divideFractions},
        {u"IT"_s, [](O o) { limited(o, o.withSign(0) * o.value(1) / 256); }},
        {u"MD"_s, [](O o) { limited(o, std::abs(o.withSign(0))); }},
        {u"EP"_s, [](O o) { limited(o, -o.withSign(0)); }},

        {u"SR"_s, [](O o) { shiftIn(o, true); }},
        {u"SL"_s, [](O o) { shiftIn(o, false); }},
        {u"MR"_s, [](O o) { shift(o, false); }},
        {u"VR"_s, [](O o) { shift(o, false); }},
        {u"ML"_s, [](O o) { shift(o, true); }},
        {u"VL"_s, [](O o) { shift(o, true); }},
        {u"SW"_s, [](O o) { o.out(swapped(o.value(0))); }},
        {u"CH"_s,
         [](O o) {
             const int first = o.value(0), second = o.value(1);
             o.result(first);
             if (o.name(0).startsWith(u"[["))
                 o.leave(0, second);
             else
                 o.store(0, second);
         }},
        {u"AH"_s, fromCharacters},
        {u"HA"_s, toCharacters},
        {u"CD"_s, [](O o) { o.out(o.value(0) ? std::countr_zero(unsigned(o.value(0))) : 0xFF); }},
        {u"ME"_s, call},
    };
    return all;
}

} // namespace meaning
