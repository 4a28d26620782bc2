#include "libraries/random/machine.h"

namespace meaning {

namespace {

template<class Missing>
int known(const std::optional<int> &value) {
    if (!value)
        throw Missing();
    return *value;
}

bool isCondition(const QString &name) {
    return name == drawn::carry || name == zeroName;
}

/// The variable that holds a bit, and its mask there.
std::pair<QString, int> placeOfBit(const QString &name) {
    return name == lampName       ? std::pair(name, 1)
           : name == overflowName ? std::pair(u"FLAG1_"_s, 4)
                                  : std::pair(u"FLAGS"_s, 1 << (name[1].digitValue() - 1));
}

} // namespace

const QMap<QString, std::pair<QString, int>> &parts() {
    static const QMap<QString, std::pair<QString, int>> all{
        {u"LB[W1]"_s, {u"W1"_s, 1}},        {u"LB[W2]"_s, {u"W2"_s, 1}},
        {u"{{:W1:} + !1}"_s, {u"W1"_s, 1}}, {u"{{:A1:} + !2}"_s, {u"A1"_s, 2}},
        {u"{{:X1:} + !1}"_s, {u"X1"_s, 1}},
    };
    return all;
}

const QMap<QString, int> &constants() {
    static const QMap<QString, int> all{
        {u"(NADA)"_s, 0}, {u"(UNO)"_s, 1}, {u"(DOCE)"_s, 12}, {u"(TODO)"_s, 255}};
    return all;
}

const QMap<QString, QString> &temporaries() {
    static const QMap<QString, QString> all{
        {u"[REGTMP0]"_s, u"ACUM0_"_s},
        {u"[REGTMP3]"_s, u"ACUM3_"_s},
        {u"[CONTLOC0]"_s, u"CNTTM0_"_s},
    };
    return all;
}

void Machine::forgetRegisters() {
    a = index = high = std::nullopt;
}

int &Machine::byte(int address) {
    const auto found = memory.find(address);
    if (found == memory.end())
        throw Undefined();
    return *found;
}

bool hasEnabler(const QString &code) {
    const auto isBit = [&code](int at) {
        return mid(code, at, 1) == u"B" || mid(code, at, 1) == u"C";
    };
    const QString operation = code.first(2);
    if (u"AN OR XR FL FC ND FD PL SD NR NL LA LO"_s.contains(operation))
        return false;
    if (u"MB SR SL"_s.contains(operation))
        return code.size() == 5;
    return isBit(3) && (operation != u"JP" || code.size() == 5);
}

Operands::Operands(Machine &on, const DrawnBlock &block)
    : machine(on), m_kinds(block.code.sliced(2)), m_names(block.operands) {
    if (hasEnabler(block.code)) {
        m_enabler = {m_kinds.front(), m_names.takeFirst()};
        m_kinds.remove(0, 1);
    }
}

bool Operands::isEnabled() {
    return !m_enabler || bool(readBit(m_enabler->second)) == (m_enabler->first == u'B');
}

int Operands::readBit(const QString &name) {
    if (name == drawn::always)
        return 1;
    if (name == drawn::bit)
        return known<NoResult>(machine.bit);
    if (const auto input = machine.inputs.constFind(name); input != machine.inputs.cend())
        return *input;
    if (isCondition(name))
        return machine.conditions.contains(name) ? machine.conditions[name] : throw Undefined();
    if (name.startsWith(startsPrefix))
        return machine.sequence(name).starts;
    if (name.startsWith(endsPrefix))
        return machine.sequence(name).changed;
    const auto [variable, mask] = placeOfBit(name);
    return (machine.byte(machine.addresses[variable]) & mask) != 0;
}

void Operands::writeBit(const QString &name, int value) {
    if (name == drawn::bit) {
        machine.bit = value;
    } else if (isCondition(name)) {
        machine.conditions[name] = value;
    } else if (name != drawn::always) {
        const auto [variable, mask] = placeOfBit(name);
        int &byte = machine.byte(machine.addresses[variable]);
        byte = value ? byte | mask : byte & ~mask;
    }
}

int Operands::address(int i) {
    if (name(i) == drawn::data)
        return known<NoResult>(machine.data);
    if (isIndexed(name(i)))
        return machine.addresses[name(i).section(u':', 1, 1)] + known<Undefined>(machine.index);
    const int own = machine.addresses.value(name(i), -1);
    return kind(i).isLower() ? machine.word(own) : own;
}

int Operands::value(int i) {
    if (isBit(i))
        return readBit(name(i));
    if (kind(i) == u'K' || kind(i) == u'D')
        return constants().value(name(i), name(i).toInt());
    if (kind(i).isUpper() && name(i) == drawn::data)
        return known<NoResult>(machine.data) & ones(i);
    if (name(i) == drawn::a)
        return known<Undefined>(machine.a);
    if (name(i) == drawn::x)
        return known<Undefined>(machine.index) & 0xFF;
    if (name(i) == drawn::h)
        return known<Undefined>(machine.high);
    return isWord(i) ? machine.word(address(i)) : machine.byte(address(i));
}

void Operands::store(int i, int value) {
    value &= ones(i);
    if (isBit(i)) {
        writeBit(name(i), value);
    } else if (name(i) == drawn::a) {
        machine.a = value & 0xFF;
    } else if (name(i) == drawn::x) {
        machine.index = value & 0xFF;
    } else if (name(i) == drawn::h) {
        machine.high = value;
    } else if (kind(i).isLower() || name(i) != drawn::data) {
        const int at = address(i);
        machine.byte(at + isWord(i)) = value & 0xFF;
        if (isWord(i))
            machine.byte(at) = value >> 8;
    }
}

void Operands::leaveData(int value, bool isWord) {
    machine.data = (isWord ? machine.index : machine.a) = value;
    if (isWord)
        machine.high = std::nullopt;
}

void Operands::leave(int i, int value) {
    value &= name(i) == drawn::x ? 0xFF : ones(i);
    store(i, value);
    if (isBit(i))
        machine.bit = value;
    else
        leaveData(value, isWord(i));
}

void Operands::result(int value) {
    machine.bit = 1;
    leave(count() - 1, value);
}

void Operands::overflow(bool set) {
    writeBit(overflowName, set);
}

bool Operands::overflow() {
    return readBit(overflowName);
}

} // namespace meaning
