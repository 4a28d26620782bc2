#include "build/codegen/state_checks.h"

#include "build/codegen/generator_state.h"
#include "build/codegen/program_flow.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/structure_check.h"
#include "platform/numbers.h"

#include <QHash>
#include <QSet>

#include <algorithm>

namespace {

/// The sequences by everything that names one of them.
class SequenceNames {
public:
    explicit SequenceNames(const Sistema61 &sistema) : m_sistema(sistema) {
        for (int sequence = 0; sequence < segment::sequenceCount; ++sequence) {
            const QString name = nameOf(sequence);
            if (name.isEmpty())
                return;
            m_sequences[u'[' + name + u']'] = sequence;
            m_sequences[bracketed(cell::stateRegisterPrefix, name)] = sequence;
            if (!hasStateFlags(stateFormOf(sistema, sequence)))
                for (const Cell prefix : {cell::stateStartPrefix, cell::stateEndPrefix})
                    m_missingFlags[bracketed(prefix, name)] = sequence;
            for (int state = 0; state < segment::statesPerSequence; ++state)
                if (const QString &own = sistema.Interface(state, sequence); !own.isEmpty())
                    m_states[own] = sequence;
            m_states[u"[<ESTD_ANTERIOR_%1>]"_s.arg(sequence + 1)] = sequence;
        }
    }

    const Sistema61 &sistema() const { return m_sistema; }
    bool isEmpty() const { return m_sequences.isEmpty(); }
    QString nameOf(int sequence) const { return m_sistema[sequenceNameCell(sequence)]; }
    std::optional<int> sequence(const QString &operand) const {
        return found(m_sequences, operand);
    }
    bool hasStates(int sequence) const { return !m_sistema.Interface(0, sequence).isEmpty(); }
    std::optional<int> ownerOf(const QString &state) const { return found(m_states, state); }
    std::optional<int> withoutFlag(const QString &flag) const {
        return found(m_missingFlags, flag);
    }
    /// The one that this one continues, or itself.
    int beginningOf(int sequence) const { return countingSequence(m_sistema, sequence); }
    /// A sequence that goes on in the next one is one with it.
    bool areOne(int a, int b) const { return beginningOf(a) == beginningOf(b); }

private:
    using Places = QHash<QString, int>;

    QString bracketed(Cell prefix, const QString &name) const {
        return u'[' + m_sistema[prefix] + u'_' + name + u']';
    }
    static std::optional<int> found(const Places &places, const QString &name) {
        const auto place = places.constFind(name);
        return place == places.cend() ? std::nullopt : std::optional(*place);
    }

    const Sistema61 &m_sistema;
    Places m_sequences, m_states, m_missingFlags;
};

/// Looks at the blocks of a segment, one behind the other.
class StateWalk {
public:
    StateWalk(const Programa61 &programa, const SequenceNames &names)
        : m_programa(programa), m_names(names) {}

    QString visit(int row) {
        const QString operation = left(m_programa.Main(Programa61::Instruction, row), 2);
        std::optional<int> sequence, owner;
        QString state;
        bool goesOn = operation == u"LT"; // the upper end of a range
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const QString &name = m_programa.Main(Programa61::OperandValue + operand, row);
            if (name.isEmpty())
                continue;
            if (const auto missing = m_names.withoutFlag(name))
                return u"%1 NO EXISTE EN EL FORMATO DEL PROCESO %2. ELIJA EL FORMATO I O R"_s.arg(
                    name, m_names.nameOf(*missing));
            goesOn |= isItemPlaceholder(name);
            if (!sequence)
                sequence = m_names.sequence(name);
            if (!owner && (owner = m_names.ownerOf(name)))
                state = name;
        }
        if (sequence || !goesOn)
            m_sequence = sequence;
        if (sequence && !m_names.hasStates(*sequence))
            return u"FALLA: HAY MAQUINAS DE ESTADOS SIN ESTADOS ASOCIADOS"_s;
        // Who gives two sequences one name may not know that this makes one of them.
        const int first = m_names.beginningOf(sequence.value_or(0));
        if (operation == u"SE" && sequence && first != *sequence)
            return u"%1 SIGUE A %2 Y COMPARTE SUS ESTADOS. ELIJA %2 EN EL SELECTOR, O CAMBIE EL "
                   "NOMBRE DE UNO DE LOS DOS"_s.arg(m_names.nameOf(*sequence),
                                                    m_names.nameOf(first));
        if (isComparison(operation) && sequence && !owner && isConstant(row, 1)
            && !countsStates(stateFormOf(m_names.sistema(), *sequence)))
            return refusal(m_programa.Main(Programa61::OperandValue + 1, row), *sequence);
        // A routine may have any use for both.
        if (operation == u"ME" || !owner || !m_sequence || m_names.areOne(*owner, *m_sequence))
            return {};
        return refusal(state, *m_sequence);
    }

private:
    bool isConstant(int row, int operand) const {
        const QString &type = m_programa.Main(Programa61::OperandType + operand, row);
        return type.endsWith(u"KE") || type.endsWith(u"DE");
    }
    QString refusal(const QString &state, int sequence) const {
        return u"%1 NO ES UN ESTADO DEL PROCESO %2. ELIJA UNO DE LOS SUYOS"_s.arg(
            state, m_names.nameOf(sequence));
    }

    const Programa61 &m_programa;
    const SequenceNames &m_names;
    std::optional<int> m_sequence; ///< what the items of a selector and the ends of a range share
};

/// A sequence and the one that it goes on in have one register for their states.
QString findMixedForms(const Sistema61 &sistema, const SequenceNames &names) {
    for (int sequence = 0; sequence + 1 < segment::sequenceCount; ++sequence)
        if (names.areOne(sequence, sequence + 1)
            && stateFormOf(sistema, sequence) != stateFormOf(sistema, sequence + 1))
            return u"EL PROCESO %1 SIGUE EN %2. ELIJA EL MISMO FORMATO PARA LOS DOS"_s.arg(
                names.nameOf(sequence), names.nameOf(sequence + 1));
    return {};
}

} // namespace

std::optional<CompileFailure> checkStatesOfBlocks(const BuildContext &context) {
    const SequenceNames names(context.sistema);
    if (names.isEmpty())
        return {};
    if (const QString refusal = findMixedForms(context.sistema, names); !refusal.isEmpty())
        return CompileFailure{refusal};
    const ProgramFlow flow = flowOf(context.sistema, context.programa, context.prepared.aliases);
    for (int segment = 0; segment < segment::count; ++segment) {
        if (flow[std::size_t(segment)] == 0) // nobody runs it
            continue;
        StateWalk walk(context.programa, names);
        for (const int row : blocksIn(context.programa, segment))
            if (const QString refusal = walk.visit(row); !refusal.isEmpty())
                return CompileFailure{refusal, row};
    }
    return {};
}
