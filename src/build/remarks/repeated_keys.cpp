#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/brief_bits.h"
#include "build/remarks/finders.h"
#include "build/remarks/repeated_work.h"
#include "build/remarks/sequence_course.h"
#include "build/remarks/task_blocks.h"
#include "build/resources/keypad.h"
#include "model/program/pin_options.h"
#include "model/program/wires.h"
#include "tasks/sequences.h"
#include "tasks/tareabarrido.h"

namespace {

constexpr int noKey = -1;
constexpr int released = 0x100; ///< is added to the code
constexpr int severalKeys = 0x200;

/// Goes through the blocks of a sheet, and knows which of them work by a key just pressed, or let
/// go.
class KeyOrders {
public:
    explicit KeyOrders(const ProgramSurvey &survey) : m_survey(survey) {
        constexpr int keysInByte = 8;
        const QList<int> codes = codesOfKeys(survey.sistema);
        for (const auto &[edges, kind] :
             {std::pair{cell::keyPresses, 0}, {cell::keyReleases, released}})
            for (int key = 0; key < codes.size(); ++key)
                if (const QString &name = survey.sistema[inRows(edges, key / keysInByte)];
                    !name.isEmpty())
                    m_bits[decimal(key % keysInByte) + u',' + survey.real(name)] =
                        codes[key] + kind;
    }

    /// The code of the key that lets the block work, or that it passes on.
    int read(const ProgramSurvey::Block &block) {
        const Programa61 &programa = m_survey.programa;
        m_nesting.goOn(programa, block.row);
        int key = noKey;
        for (const int row : m_nesting.branches)
            key = std::max(key, m_branches.value(row, noKey));
        for (int index = 0; index < block.operands.size(); ++index)
            if (!OperandUse::of(programa, block.row, index).writes
                && !isNegated(programa, block.row, index))
                key = std::max(key, keyOf(block.operands[index]));
        m_branches[block.row] = key;
        pass(block, outputOfJoint(block) > 0 ? key : foundKey(block));
        return key;
    }

private:
    int keyOf(const QString &operand) const {
        if (operand.isEmpty())
            return noKey;
        return m_flags.value(operand, m_bits.value(m_survey.real(operand), noKey));
    }

    int foundKey(const ProgramSurvey::Block &block) const {
        if (const auto let = comparedKey(m_survey, block, cell::keyCodeFalling))
            return *let + released;
        return comparedKey(m_survey, block, cell::keyCodeRising)
            .value_or(findsKey(m_survey, block) ? severalKeys : noKey);
    }

    /// The result of a block is also the last one of its line.
    void pass(const ProgramSurvey::Block &block, int key) {
        for (int index = 0; index < block.operands.size(); ++index)
            if (const OperandUse use = OperandUse::of(m_survey.programa, block.row, index);
                use.writes && use.kind == u'B')
                m_flags[block.operands[index]] = m_flags[lastBitName] =
                    isNegated(m_survey.programa, block.row, index) ? noKey : key;
    }

    const ProgramSurvey &m_survey;
    QHash<QString, int> m_bits;  ///< of the keypad's registers
    QHash<QString, int> m_flags; ///< of the program
    QHash<int, int> m_branches;  ///< by the rows of the blocks that open them
    Nesting m_nesting;
};

/// A digit that is typed there, or what leads on from there.
bool takesKey(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state, int key) {
    KeyOrders orders(survey);
    return std::ranges::any_of(state.blocks, [&](const ProgramSurvey::Block &block) {
        const bool isSameKey = orders.read(block) == key;
        const int digits = block.operation == u"DH" ? 16 : 10;
        return (key < digits && takesKeys(survey.programa, block.row))
               || (isSameKey && !targetStateIn(survey.programa, block.row).isEmpty());
    });
}

} // namespace

QList<BuildRemark> findRepeatedKey(const ProgramSurvey &survey) {
    const int keypad = Tareabarrido::buscar(survey.sistema, group::keypad);
    if (keypad == noGroup)
        return {};
    const Runners fasterGroups = groupBit(keypad - fastGroup) - 1;
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets) {
        const bool isInterrupt = someAreInterrupts(sheet.runners);
        if (!isInterrupt && (sheet.runners & fasterGroups) == 0)
            continue;
        const QString reason =
            isInterrupt
                ? u"Una Interrupción no Va al Paso del Teclado: %1. Pase Este Dispositivo a una "
                  "Tarea del Grupo que lo Barre%2"_s
                : u"El Teclado es más Lento que Esta Tarea: %1. Bárralo en el Mismo Grupo%2"_s;
        KeyOrders orders(survey);
        for (const auto &block : sheet.blocks) {
            const int key = orders.read(block);
            if (key == noKey)
                continue;
            if (goesOnFromItself(survey.programa, block))
                remarks += BuildRemark{
                    reason.arg(u"Cada Tecla Cuenta Varias Veces"_s, u", o Use un FLANCO"_s),
                    block.row};
            const QString next = targetStateIn(survey.programa, block.row);
            for (const auto &other : survey.sheets)
                if (!next.isEmpty() && areOfOneSequence(survey, other, sheet) && other.state == next
                    && other.segment != sheet.segment && takesKey(survey, other, key))
                    remarks += BuildRemark{
                        reason.arg(u"%1 También Toma la Tecla que Lleva a Ese Estado"_s.arg(next),
                                   QString()),
                        block.row};
        }
    }
    return remarks;
}
