#include "build/codegen/stack_checks.h"

#include "build/codegen/known_values.h"
#include "build/codegen/others_changes.h"
#include "build/codegen/program_flow.h"
#include "platform/numbers.h"

#include <QSet>

#include <algorithm>
#include <map>
#include <utility>

namespace {

constexpr int leastStack = 16; ///< that every program has

/// Follows all ways through a sheet and counts what is on the stack.
class StackCheck {
public:
    StackCheck(const BuildContext &context, const OthersChanges &others, const SheetCode &sheet)
        : m_programa(context.programa),
          m_others(others),
          m_lines(sheet.code.lines),
          m_room(std::max(leastStack, wholeNumber(context.sistema[cell::stackLength]))),
          m_arrivals(m_lines.size()),
          m_fleeting(m_lines.size()) {
        const QStringList changed = others.atAnyMoment(sheet.segment);
        for (Index i = 0; i < m_lines.size(); ++i) {
            if (m_lines[i].target)
                m_arrivals[*m_lines[i].target].isEntered = true;
            for (const QString &place : changed)
                if (speaksOf(m_lines[i].rest, place))
                    m_fleeting[i] += place;
        }
    }

    std::optional<CompileFailure> run() {
        // Most sheets are sound whatever their conditions say. The others get a closer look.
        constexpr int waysOfSuspects = 16;
        for (const int ways : {1, waysOfSuspects})
            if (ways == 1 || m_failure)
                followAll(ways);
        if (m_isUsersAffair || !m_failure)
            return {};
        constexpr QStringView texts[] = {
            u"ANTES DE RECUPERAR UN VALOR DE LA PILA HAY QUE GUARDARLO EN LA MISMA TAREA O RUTINA, "
            "CON LA MISMA LONGITUD Y BAJO LA MISMA CONDICION",
            u"EL VALOR QUE SE GUARDA EN LA PILA HAY QUE RECUPERARLO EN LA MISMA TAREA O RUTINA, "
            "CON LA MISMA LONGITUD Y BAJO LA MISMA CONDICION",
            u"LA PILA ES DEMASIADO CORTA PARA LO QUE SE GUARDA EN ELLA"};
        return CompileFailure{texts[m_failure->first].toString(), m_failure->second};
    }

private:
    using Index = std::size_t;
    enum Fault { NothingThere, LeftBehind, NoRoom };

    struct Way {
        Index line = 0;
        QList<int> stack = {}; ///< for each byte there, the block that has put it
        KnownValues known = {};
    };
    struct Arrivals {
        bool isEntered = false; ///< a branch leads there
        std::vector<Way> ways = {};
    };

    void followAll(int mostAlike) {
        m_mostAlike = mostAlike;
        m_failure.reset();
        for (Arrivals &arrivals : m_arrivals)
            arrivals.ways.clear();
        m_pending.clear();
        m_pending.emplace(0, Way{});
        // The first line comes first, so that ways meet before they go on.
        while (!m_pending.empty() && !m_isUsersAffair)
            follow(m_pending.extract(m_pending.begin()).mapped());
    }

    void fail(Fault fault, int row) {
        const std::pair found(fault, row);
        m_failure = std::min(m_failure.value_or(found), found);
    }

    /// A way that knows no less than an earlier one brings nothing new. When there are many with as
    /// much on the stack, the most alike become one.
    bool isNew(Way &way) {
        way.known.keepAnswersTo(m_asked);
        Way *nearest = nullptr;
        qsizetype inCommon = -1;
        int count = 0;
        for (Way &earlier : m_arrivals[way.line].ways) {
            if (earlier.stack.size() != way.stack.size())
                continue;
            KnownValues common = earlier.known;
            common.keepCommon(way.known);
            if (common.count() == earlier.known.count())
                return false;
            ++count;
            if (common.count() > inCommon) {
                inCommon = common.count();
                nearest = &earlier;
            }
        }
        if (count < m_mostAlike) {
            m_arrivals[way.line].ways.push_back(way);
        } else {
            nearest->known.keepCommon(way.known);
            way = *nearest;
        }
        return true;
    }

    /// What only one branch asks for need not be remembered, unless blocks set it themselves.
    void note(const QString &question, Index line) {
        if (question.isEmpty())
            return;
        const Index first = m_firstAsked.try_emplace(question, line).first->second;
        if (first != line || !question.contains(u' '))
            m_asked.insert(question);
    }

    void follow(Way way) {
        for (; way.line < m_lines.size(); ++way.line) {
            const CodeLine &line = m_lines[way.line];
            if (m_arrivals[way.line].isEntered && !isNew(way))
                return;
            if (line.rest.isEmpty())
                continue;
            const AssemblyLine instruction = line.instruction();
            m_isUsersAffair |= leavesItsPlace(instruction, line.row);
            if (m_isUsersAffair || !count(line, instruction, way.stack))
                return;
            if (line.target)
                note(way.known.questionOf(line, instruction), way.line);
            const std::optional<bool> outcome =
                line.target ? way.known.outcomeOf(line, instruction) : false;
            way.known.work(line, instruction);
            if (const QString second = secondByte(instruction, m_others.secondBytes());
                !second.isEmpty() && !changedPlace(instruction).isEmpty())
                way.known.forget(second);
            if (line.effects.flow == Effects::Flow::Call)
                forgetWhatIsCalled(line.row, way.known);
            if (outcome != false) {
                Way other{*line.target, way.stack, way.known};
                if (!outcome)
                    other.known.learnOutcome(line, instruction, true);
                forgetFleeting(way.line, other.known);
                m_pending.emplace(other.line, other);
            }
            if (outcome == true)
                return;
            if (!outcome)
                way.known.learnOutcome(line, instruction, false);
            forgetFleeting(way.line, way.known);
        }
        if (!way.stack.isEmpty())
            fail(LeftBehind, way.stack.back());
    }

    /// The user's own assembly may do with the stack what it likes.
    bool leavesItsPlace(const AssemblyLine &instruction, int row) const {
        constexpr QStringView ways = u" TXS RSP RTS RTI JMP ";
        return ways.contains(u' ' + instruction.mnemonic.toString().toUpper() + u' ')
               && m_programa.Main(Programa61::Instruction, row).startsWith(u"ME");
    }

    bool count(const CodeLine &line, const AssemblyLine &instruction, QList<int> &stack) {
        const int put = instruction.bytesPushed();
        if (-put > stack.size()) {
            fail(NothingThere, line.row);
            return false;
        }
        if (put < 0)
            stack.resize(stack.size() + put);
        else
            stack.append(QList<int>(put, line.row));
        if (stack.size() <= m_room)
            return true;
        fail(NoRoom, line.row);
        return false;
    }

    void forgetWhatIsCalled(int row, KnownValues &known) const {
        known.forgetScratch();
        for (const QString &place : m_others.duringCall(row))
            known.forget(place);
    }
    void forgetFleeting(Index line, KnownValues &known) const {
        for (const QString &place : m_fleeting[line])
            known.forget(place);
    }

    const Programa61 &m_programa;
    const OthersChanges &m_others;
    const std::vector<CodeLine> &m_lines;
    const int m_room; ///< on the stack
    std::vector<Arrivals> m_arrivals;
    std::vector<QStringList> m_fleeting; ///< what each line uses and others may change
    std::multimap<Index, Way> m_pending;
    std::map<QString, Index> m_firstAsked;
    QSet<QString> m_asked;
    int m_mostAlike = 1;
    std::optional<std::pair<Fault, int>> m_failure;
    bool m_isUsersAffair = false;
};

bool usesStack(const Programa61 &programa, int segment) {
    return std::ranges::any_of(blocksIn(programa, segment), [&programa](int row) {
        const QString operation = left(programa.Main(Programa61::Instruction, row), 2);
        return operation == u"PS" || operation == u"PU";
    });
}

} // namespace

std::optional<CompileFailure> checkStack(const BuildContext &context,
                                         const std::vector<SheetCode> &program) {
    std::optional<OthersChanges> others;
    for (const SheetCode &sheet : program) {
        if (sheet.segment < 0 || !usesStack(context.programa, sheet.segment)
            || isForgotten(context.sistema, context.programa, sheet.segment))
            continue;
        if (!others)
            others.emplace(context, program);
        if (const auto failure = StackCheck(context, *others, sheet).run())
            return failure;
    }
    return {};
}
