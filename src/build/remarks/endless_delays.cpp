#include "build/codegen/nesting.h"
#include "build/remarks/finders.h"
#include "build/remarks/task_blocks.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/wires.h"

#include <algorithm>

namespace {

/// What only works when the timer is over.
bool waitsFor(const ProgramSurvey &survey, const ProgramSurvey::Block &timer,
              const ProgramSurvey::Block &block) {
    const QString &output = timer.operands.value(timerOutput);
    const int segment = segmentOfRow(survey.programa, timer.row);
    return (!output.isEmpty() && block.operands.first() == output)
           || (block.row > timer.row && isInSegment(survey.programa, block.row, segment)
               && lineStart(survey.programa, block.row, segment)
                      == lineStart(survey.programa, timer.row, segment));
}

/// A timer of states begins anew in each turn in which its input is on, so its end cannot be what
/// switches that off.
bool holdsItself(const ProgramSurvey &survey, const ProgramSurvey::Block &timer) {
    const QString &input = timer.operands.first();
    if (timer.operation != u"SD" || input.startsWith(u'[')
        || isNegated(survey.programa, timer.row, 0)
        || isNegated(survey.programa, timer.row, timerOutput))
        return false;
    return survey.hasBlock([&](const ProgramSurvey::Block &block) {
        return block.operation == u"RS" && survey.writes(block, input)
               && waitsFor(survey, timer, block);
    });
}

bool isBriefCondition(const ProgramSurvey &survey, int row, const BriefBits &bits) {
    const QString &code = survey.programa.Main(Programa61::Instruction, row);
    return (code.startsWith(u"JPBA") || code.startsWith(u"LLBM"))
           && !isNegated(survey.programa, row, 0)
           && bits.contains(survey.programa.Main(Programa61::OperandValue, row));
}

/// A routine that is only called for one turn.
bool isBrief(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
             const BriefBits &bits) {
    QList<SegmentCall> calls = survey.calls;
    calls.removeIf([&](const SegmentCall &call) { return call.to != sheet.segment; });
    return !calls.isEmpty() && std::ranges::all_of(calls, [&](const SegmentCall &call) {
        return isBriefCondition(survey, call.row, bits);
    });
}

const QString takeOut = u"Sáquelo de Ahí"_s;

/// How to wait from an edge on. A flag that nobody switches off would start it again by itself, as
/// the timer of states does when the chip starts.
QString waitFromEdge(const ProgramSurvey::Sheet &sheet) {
    return sheet.sequence >= 0
               ? u"Pase Entonces a Otro Estado, y Espere Allí con el TEMPORIZADOR de "
                 "Estados y la Bandera de Inicio"_s
               : u"Active Entonces una Bandera, y Désela a un RETARDO que Trabaje Siempre. Para "
                 "Parar, Desactive Esa Bandera"_s;
}

/// Looks at the blocks of a sheet in turn.
class EndlessTimers {
public:
    EndlessTimers(const ProgramSurvey &survey, const BriefBits &bits,
                  const ProgramSurvey::Sheet &sheet)
        : m_survey(survey),
          m_bits(bits),
          m_sheet(sheet),
          m_isBriefSheet(isBrief(survey, sheet, bits)) {}

    /// Why the timer never ends, and what to do; empty: it is none, or it does.
    QString read(const ProgramSurvey::Block &block) {
        m_nesting.goOn(m_survey.programa, block.row);
        const QString reason = reasonOf(block);
        m_isWireBrief = makesEdge(m_survey.programa, block, m_bits) || findsKey(m_survey, block);
        return reason;
    }

private:
    QString reasonOf(const ProgramSurvey::Block &block) const {
        const QString &input = block.operands.first();
        const bool isWired = isWire(input);
        const bool isBriefInput = !isNegated(m_survey.programa, block.row, 0)
                                  && (isWired ? m_isWireBrief : m_bits.contains(input));
        if (isBriefInput && block.operation == u"PL")
            return u"%1 Solo Vale 1 Durante una Vuelta, y sus Impulsos Duran lo que su Entrada. "
                   "Déle un Nivel, o una Bandera que Active Entonces"_s.arg(
                       isWired ? u"su Entrada"_s : input);
        if (isBriefInput && isDelay(block.operation))
            return u"%1 Solo Vale 1 Durante una Vuelta. Use el %2"_s.arg(
                isWired ? u"su Entrada"_s : input,
                isOfState(input)
                    ? u"TEMPORIZADOR de Estados"_s
                    : (m_bits.value(input).isKey ? u"Bit de la Tecla en el Registro de Estado, o "_s
                                                 : u"Nivel de la Entrada, o "_s)
                          + waitFromEdge(m_sheet));
        if (!m_bits.contains(input) && holdsItself(m_survey, block))
            return u"Empieza de Nuevo en Cada Vuelta Mientras %1 Vale 1, y Solo Él la Apaga. Use "
                   "un RETARDO"_s.arg(input);
        const auto brief = std::ranges::find_if(m_nesting.branches, [this](int row) {
            return isBriefCondition(m_survey, row, m_bits);
        });
        const bool isInBriefBlock = brief != m_nesting.branches.end();
        if (!hasClock(m_survey.programa, block.row) || (!m_isBriefSheet && !isInBriefBlock))
            return {};
        const bool beginsWithState =
            isOfState(input)
            || (m_sheet.sequence >= 0 && isInBriefBlock
                && isOfState(m_survey.programa.Main(Programa61::OperandValue, *brief)));
        return u"su %1 Solo Trabaja Durante una Vuelta. %2"_s.arg(
            isInBriefBlock ? u"Bloque de EJECUCION"_s : u"Rutina"_s,
            beginsWithState ? takeOut : adviceOutside(block.operation));
    }

    bool isOfState(const QString &flag) const { return m_survey.sequencesByFlag.contains(flag); }

    /// Without that condition, it would begin by itself.
    QString adviceOutside(const QString &operation) const {
        if (isDelay(operation) || operation == u"SD")
            return waitFromEdge(m_sheet);
        return QStringView(u"FD NR").contains(operation)
                   ? takeOut + u", con Esa Condición como Entrada"_s
                   : takeOut;
    }

    const ProgramSurvey &m_survey;
    const BriefBits &m_bits;
    const ProgramSurvey::Sheet &m_sheet;
    const bool m_isBriefSheet;
    Nesting m_nesting;
    bool m_isWireBrief = false;
};

} // namespace

QList<BuildRemark> findEndlessDelay(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const BriefBits bits = briefBits(survey);
    for (const auto &sheet : survey.sheets) {
        if (sheet.runners == 0)
            continue;
        EndlessTimers timers(survey, bits, sheet);
        for (const auto &block : sheet.blocks)
            if (const QString reason = timers.read(block); !reason.isEmpty())
                remarks += BuildRemark{u"Este Temporizador Nunca Termina: "_s + reason, block.row};
    }
    return remarks;
}
