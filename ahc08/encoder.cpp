#include "ahc08/encoder.h"

#include "ahc08/text.h"

#include <span>
#include <utility>

namespace ahc08 {

namespace {

constexpr std::uint8_t bra = 0x20, bsr = 0xAD, jmp = 0xCC, jsr = 0xCD;
constexpr std::uint8_t stackPrefix = 0x9E;
constexpr int oppositeBranch = 1; ///< this bit of an opcode turns its condition round

using Operands = std::span<const std::string_view>;

enum class Mode {
    Impossible,
    Immediate,      ///< #n
    Address,        ///< n
    Pointer,        ///< ,X
    Indexed,        ///< n,X
    Stack,          ///< n,SP
    PointerAndNext, ///< X+
    IndexedAndNext  ///< n,X+
};

struct Operand {
    Mode mode = Mode::Impossible;
    std::string_view expression;
};

Operand operandOf(Operands texts) {
    if (texts.size() == 1) {
        if (texts[0].starts_with('#'))
            return {Mode::Immediate, texts[0].substr(1)};
        if (upper(texts[0]) == "X+")
            return {Mode::PointerAndNext, {}};
        return {Mode::Address, texts[0]};
    }
    if (texts.size() != 2)
        return {};
    const std::string index = upper(texts[1]);
    const bool bare = texts[0].empty();
    if (index == "X")
        return {bare ? Mode::Pointer : Mode::Indexed, texts[0]};
    if (index == "X+")
        return {bare ? Mode::PointerAndNext : Mode::IndexedAndNext, texts[0]};
    if (index == "SP")
        return {Mode::Stack, texts[0]};
    return {};
}

class Encoder {
public:
    Encoder(const Line &line, Surroundings &surroundings, Length &length, int reach)
        : m_line(line), m_surroundings(surroundings), m_length(length), m_reach(reach) {}

    Code code() {
        const std::uint8_t opcode = m_line.operation->opcode;
        const Operands operands = m_line.operands;
        switch (m_line.operation->shape) {
        case Shape::Inherent:
            require(operands.empty());
            append(opcode);
            break;
        case Shape::Load:
        case Shape::Store:
        case Shape::Jump:
            memory(m_line.operation->shape, opcode, operandOf(operands));
            break;
        case Shape::Modify:
            modify(opcode, operandOf(operands));
            break;
        case Shape::LoadIndex:
        case Shape::StoreIndex:
            index(opcode, operandOf(operands));
            break;
        case Shape::Add:
            add(opcode, operandOf(operands));
            break;
        case Shape::Move:
            move(operands);
            break;
        case Shape::Bit:
            if (require(operands.size() == 2))
                bit(opcode, operands);
            break;
        case Shape::BitBranch:
            if (require(operands.size() == 3)) {
                bit(opcode, operands);
                branch(operands[2], true);
            }
            break;
        case Shape::Branch:
        case Shape::Loop:
            append(opcode);
            if (require(operands.size() == 1))
                branch(operands[0], m_line.operation->shape == Shape::Branch);
            break;
        case Shape::LoopMemory:
        case Shape::CompareMemory:
            if (require(operands.size() >= 2)) {
                modify(opcode, loopOperandOf(operands.first(operands.size() - 1)));
                branch(operands.back(), false);
            }
            break;
        case Shape::CompareRegister:
            if (require(operands.size() == 2)) {
                add(opcode, operandOf(operands.first(1)));
                branch(operands[1], false);
            }
            break;
        default:
            break;
        }
        return std::move(m_code);
    }

private:
    bool require(bool possible) {
        if (!possible)
            m_surroundings.complain("Operandos imposibles para ", m_line.mnemonic);
        return possible;
    }

    Value valueOf(std::string_view expression) { return evaluate(expression, m_surroundings); }

    void append(int byte) { m_code.push_back(std::uint8_t(byte)); }
    void appendWordOf(std::string_view expression) {
        appendWord(m_code, valueOf(expression), m_surroundings);
    }

    /// A number that the instruction holds without a sign, `largest` at most.
    int unsignedOf(std::string_view expression, int largest, std::string_view complaint) {
        const Value value = valueOf(expression);
        if (value.number >= 0 && value.number <= largest)
            return int(value.number);
        m_surroundings.complain(complaint, expression);
        return 0;
    }

    void appendDirect(std::string_view expression) {
        append(unsignedOf(expression, 0xFF, "Solo alcanza direcciones por debajo de $100: "));
    }
    void appendOffset(std::string_view expression) {
        append(unsignedOf(expression, 0xFF, "El desplazamiento debe estar entre 0 y 255: "));
    }

    /// Chooses by what stands above the line only, so that the length never changes with what is
    /// written below.
    void appendShortOrLong(int shortOpcode, int longOpcode, std::string_view expression) {
        const Value value = valueOf(expression);
        if (!value.known || value.number < 0 || value.number > 0xFF)
            m_length.isLong = true;
        append(m_length.isLong ? longOpcode : shortOpcode);
        if (m_length.isLong)
            appendWord(m_code, value, m_surroundings);
        else
            append(int(value.number));
    }

    void memory(Shape shape, int digit, const Operand &operand) {
        switch (operand.mode) {
        case Mode::Immediate:
            if (require(shape == Shape::Load)) {
                append(0xA0 | digit);
                append(byteOf(valueOf(operand.expression), m_surroundings));
            }
            break;
        case Mode::Address:
            appendShortOrLong(0xB0 | digit, 0xC0 | digit, operand.expression);
            break;
        case Mode::Pointer:
            append(0xF0 | digit);
            break;
        case Mode::Indexed:
            appendShortOrLong(0xE0 | digit, 0xD0 | digit, operand.expression);
            break;
        case Mode::Stack:
            if (require(shape != Shape::Jump)) {
                append(stackPrefix);
                appendShortOrLong(0xE0 | digit, 0xD0 | digit, operand.expression);
            }
            break;
        default:
            require(false);
        }
    }

    void modify(int digit, const Operand &operand) {
        switch (operand.mode) {
        case Mode::Address:
            append(0x30 | digit);
            appendDirect(operand.expression);
            break;
        case Mode::Pointer:
            append(0x70 | digit);
            break;
        case Mode::Stack:
            append(stackPrefix);
            [[fallthrough]];
        case Mode::Indexed:
            append(0x60 | digit);
            appendOffset(operand.expression);
            break;
        default:
            require(false);
        }
    }

    /// DBNZ and CBEQ: the byte at H:X is written X, and CBEQ always moves X on, which its operands
    /// say.
    Operand loopOperandOf(Operands texts) {
        Operand operand = operandOf(texts);
        if (m_line.operation->shape == Shape::LoopMemory) {
            if (operand.mode == Mode::Address && upper(operand.expression) == "X")
                operand.mode = Mode::Pointer;
            return operand;
        }
        switch (operand.mode) {
        case Mode::PointerAndNext:
            return {Mode::Pointer, {}};
        case Mode::IndexedAndNext:
            return {Mode::Indexed, operand.expression};
        case Mode::Pointer:
        case Mode::Indexed:
            return {};
        default:
            return operand;
        }
    }

    void index(int opcode, const Operand &operand) {
        constexpr int fromMemory = 0x10;
        const bool stores = m_line.operation->shape == Shape::StoreIndex;
        if (operand.mode == Mode::Immediate && !stores) {
            append(opcode);
            appendWordOf(operand.expression);
        } else if (require(operand.mode == Mode::Address)) {
            append(stores ? opcode : opcode + fromMemory);
            appendDirect(operand.expression);
        }
    }

    void add(int opcode, const Operand &operand) {
        if (!require(operand.mode == Mode::Immediate))
            return;
        append(opcode);
        const Value value = valueOf(operand.expression);
        const bool isSigned = m_line.operation->shape == Shape::Add;
        if (isSigned && (value.number < -128 || value.number > 127))
            m_surroundings.complain("El valor debe estar entre -128 y 127: ", operand.expression);
        append(byteOf(value, m_surroundings));
    }

    void move(Operands operands) {
        if (!require(operands.size() == 2 || operands.size() == 3))
            return;
        // ",X+" has a comma of its own, on either side.
        const std::size_t ofSource = operands.size() == 3 && operands[0].empty() ? 2 : 1;
        const Operand from = operandOf(operands.first(ofSource));
        const Operand to = operandOf(operands.subspan(ofSource));
        if (from.mode == Mode::Immediate && to.mode == Mode::Address) {
            append(0x6E);
            append(byteOf(valueOf(from.expression), m_surroundings));
            appendDirect(to.expression);
        } else if (from.mode == Mode::Address && to.mode == Mode::Address) {
            append(0x4E);
            appendDirect(from.expression);
            appendDirect(to.expression);
        } else if (from.mode == Mode::PointerAndNext && to.mode == Mode::Address) {
            append(0x7E);
            appendDirect(to.expression);
        } else if (require(from.mode == Mode::Address && to.mode == Mode::PointerAndNext)) {
            append(0x5E);
            appendDirect(from.expression);
        }
    }

    void bit(int opcode, Operands operands) {
        append(opcode
               + 2 * unsignedOf(operands[0], 7, "El número de bit debe estar entre 0 y 7: "));
        appendDirect(operands[1]);
    }

    /// Ends the instruction with the way to its target. Beyond the reach of a branch, a jump goes
    /// there and the branch around it.
    void branch(std::string_view target, bool hasOpposite) {
        const Value place = valueOf(target);
        const std::int64_t next = m_surroundings.address + std::int64_t(m_code.size()) + 1;
        const std::int64_t targetMoved = place.known ? 0 : m_surroundings.moved;
        const std::int64_t distance = place.number + targetMoved - next;
        if (place.kind == Value::Kind::Counted) {
            appendCounted(distance);
            return;
        }
        if (m_surroundings.problem.empty() && (distance > m_reach || distance < -m_reach - 1))
            m_length = {.isLong = true, .isStretched = true};
        if (!m_length.isLong) {
            append(int(distance));
            return;
        }
        constexpr int lengthOfJump = 3, lengthOfBranch = 2;
        if (m_code[0] == bra || m_code[0] == bsr) {
            m_code[0] = m_code[0] == bra ? jmp : jsr;
        } else {
            if (hasOpposite) {
                m_code[0] ^= oppositeBranch;
            } else {
                append(lengthOfBranch);
                append(bra);
            }
            append(lengthOfJump);
            append(jmp);
        }
        appendWord(m_code, place, m_surroundings);
    }

    /// Whoever counts bytes must not find other instructions in the place of the one written.
    void appendCounted(std::int64_t distance) {
        const std::int64_t excess = distance > 127 ? distance - 127 : -128 - distance;
        if (excess > 0)
            m_surroundings.complain("El destino queda fuera de alcance; bytes de más: ",
                                    std::to_string(excess));
        append(int(distance));
    }

    const Line &m_line;
    Surroundings &m_surroundings;
    Length &m_length;
    const int m_reach;
    Code m_code;
};

} // namespace

Code encode(const Line &line, Surroundings &surroundings, Length &length, int reach) {
    return Encoder(line, surroundings, length, reach).code();
}

std::uint8_t byteOf(const Value &value, Surroundings &surroundings) {
    if (value.number < -128 || value.number > 0xFF)
        surroundings.complain("No cabe en un byte: ", std::to_string(value.number));
    return std::uint8_t(value.number);
}

void appendWord(Code &code, const Value &value, Surroundings &surroundings) {
    if (value.number < -0x8000 || value.number > 0xFFFF)
        surroundings.complain("No cabe en 16 bits: ", std::to_string(value.number));
    code.push_back(std::uint8_t(value.number >> 8));
    code.push_back(std::uint8_t(value.number));
}

} // namespace ahc08
