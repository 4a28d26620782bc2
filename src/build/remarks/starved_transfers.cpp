#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/remarks/sequence_course.h"
#include "model/program/rows.h"
#include "model/program/wires.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>
#include <optional>

namespace {

/// The codes of the blocks that start a transfer: with the sense of their enabler, if they have
/// one, and the kind of their length.
const QRegularExpression transferCode(u"^(?:RD([BC]?)[Mm]|WR([BC]?)[Ww])([FK])[KÑ]"_s);

/// A block that asks for the bus.
struct Transfer {
    int row;
    QString enabler, sense;
    Nesting nesting;

    bool isAlways() const { return enabler == u"[VERDADERO]" && sense == u"B"; }
    bool comesEachTurn() const { return isAlways() && nesting.branches.isEmpty(); }
    bool worksBefore(const Transfer &other) const {
        return row != other.row && nesting.encloses(other.nesting)
               && (isAlways() || (enabler == other.enabler && sense == other.sense));
    }
};

/// The flag by which a sheet knows that the bus is free. Who goes by it alone takes the bus as soon
/// as anybody could, like a block that always works.
class FreeBus {
public:
    explicit FreeBus(const ProgramSurvey &survey) : m_survey(survey) {}

    /// The next block of the sheet, with what is open around it.
    void goOn(const ProgramSurvey::Block &block, const Nesting &nesting) {
        constexpr int busy = 128;
        const QString code = m_survey.programa.Main(Programa61::Instruction, block.row);
        if (code.startsWith(u"JP") && code[3] == u'A' && nesting.branches.endsWith(block.row)
            && allows(block, code[2], nesting))
            m_branches += block.row;
        if (code.startsWith(u"LTFK") && m_survey.real(block.operands[0]) == u"I2CCTL_"
            && wholeNumber(m_survey.real(block.operands[1])) == busy)
            m_known = Comparison{block.row, block.operands[2], code[4], nesting};
        else if (m_known && (block.operation == u"LL" || m_survey.writes(block, m_known->flag)))
            m_known.reset();
    }

    /// The block asks nothing else.
    bool allows(const ProgramSurvey::Block &block, QChar sense, const Nesting &nesting) const {
        if (!m_known || block.operands[0] != m_known->flag || sense != m_known->sense
            || !m_known->nesting.encloses(nesting))
            return false;
        const auto beginsLine = [this](int row) {
            return levelOf(m_survey.programa, row) == level::first;
        };
        return (block.row == m_known->row + 1 && beginsLine(m_known->row))
               || (beginsLine(block.row) && !isWire(m_known->flag));
    }

    Nesting apartFrom(Nesting nesting) const {
        nesting.branches.removeIf([this](int row) { return m_branches.contains(row); });
        return nesting;
    }

private:
    struct Comparison {
        int row;
        QString flag;
        QChar sense; ///< in which it says so
        Nesting nesting;
    };

    const ProgramSurvey &m_survey;
    std::optional<Comparison> m_known;
    QList<int> m_branches; ///< that run whenever the bus is free
};

/// The transfers that have the bus, each until the next call of its service.
class BusOwners {
public:
    explicit BusOwners(const ProgramSurvey &survey) : m_survey(survey) {}

    /// The rows of the sheet that never get the bus, since one of these has it whenever they ask.
    QList<int> starvedIn(const ProgramSurvey::Sheet &sheet) {
        QList<int> starved;
        FreeBus free(m_survey);
        for (Nesting nesting; const auto &block : sheet.blocks) {
            nesting.goOn(m_survey.programa, block.row);
            free.goOn(block, nesting);
            const auto code =
                transferCode.match(m_survey.programa.Main(Programa61::Instruction, block.row));
            if (!code.hasMatch()) {
                m_owners.removeIf([&](const Transfer &owner) {
                    return block.operation == u"LL" || m_survey.writes(block, owner.enabler);
                });
                continue;
            }
            const QString sense = code.captured(1) + code.captured(2);
            const Nesting around = free.apartFrom(nesting);
            const bool takesFree = !sense.isEmpty() && free.allows(block, sense[0], nesting);
            const Transfer always{block.row, u"[VERDADERO]"_s, u"B"_s, around};
            const Transfer transfer = sense.isEmpty() || takesFree
                                          ? always
                                          : Transfer{block.row, block.operands[0], sense, around};
            if (std::ranges::any_of(
                    m_owners, [&](const Transfer &owner) { return owner.worksBefore(transfer); }))
                starved += block.row;
            // What hangs on a wire has its own enabler, and no bytes are no transfer.
            const bool standsAlone =
                takesFree || levelOf(m_survey.programa, block.row) == level::first;
            if (standsAlone && code.captured(3) == u"K")
                m_owners += takesTurns(transfer) ? always : transfer;
        }
        return starved;
    }

    /// Who takes it last in one turn may still have it in the next one.
    void beginNextTurn() {
        m_owners.removeIf([](const Transfer &owner) { return !owner.comesEachTurn(); });
    }

private:
    /// One above works whenever this one does not.
    bool takesTurns(const Transfer &transfer) const {
        return std::ranges::any_of(m_owners, [&](const Transfer &owner) {
            return owner.enabler == transfer.enabler && owner.sense != transfer.sense
                   && owner.nesting.branches == transfer.nesting.branches;
        });
    }

    const ProgramSurvey &m_survey;
    QList<Transfer> m_owners;
};

/// Who calls the service.
Runners serverOf(const ProgramSurvey &survey) {
    Runners runners = 0;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            if (block.operation == u"LL" && block.operands.contains(u"I2CDEVICE"_s))
                runners |= sheet.runners;
    return runners;
}

/// It is enabled in each turn, and so begins anew as soon as it has ended.
bool beginsAnew(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    const auto code = transferCode.match(survey.programa.Main(Programa61::Instruction, block.row));
    const QString sense = code.captured(1) + code.captured(2);
    return code.captured(3) == u"K" && levelOf(survey.programa, block.row) == level::first
           && (sense.isEmpty() || (sense == u"B" && block.operands[0] == u"[VERDADERO]"));
}

/// Whoever else may have the bus while the sheet works also clears the flag, and nobody but the
/// service sets it.
bool isKeptFor(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
               const QString &operation, const QString &flag) {
    const auto setsFlag = [&](const ProgramSurvey::Block &block) {
        return block.operation != u"RS" && writesFlag(survey, block, flag);
    };
    const auto leavesFlag = [&](const ProgramSurvey::Block &block) {
        return block.operation != operation && usesI2cBus(survey.programa, block.row);
    };
    const auto mayLeaveFlag = [&](const ProgramSurvey::Sheet &other) {
        return (other.segment == sheet.segment || !areOfOneSequence(survey, sheet, other))
               && std::ranges::any_of(other.blocks, leavesFlag);
    };
    return !survey.isInAssembly(flag) && !survey.hasBlock(setsFlag)
           && std::ranges::none_of(survey.sheets, mayLeaveFlag);
}

/// The rows that look for the end of a transfer below the block that has begun it anew.
QList<int> rowsBelowNextBegin(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                              const QString &operation, const QString &flag) {
    QList<int> rows;
    QList<Nesting> begun;
    for (Nesting nesting; const auto &block : sheet.blocks) {
        nesting.goOn(survey.programa, block.row);
        const auto enclosesIt = [&](const Nesting &begin) { return begin.encloses(nesting); };
        if (block.operation == u"LL" || block.operation == u"SE") // the service may run there
            begun.clear();
        else if (block.operation == operation && beginsAnew(survey, block))
            begun += nesting;
        else if (survey.reads(block, flag) && std::ranges::any_of(begun, enclosesIt))
            rows += block.row;
    }
    return rows;
}

} // namespace

QList<BuildRemark> findStarvedTransfer(const ProgramSurvey &survey) {
    const Runners server = serverOf(survey);
    BusOwners ofGroup(survey); // its tasks take turns, and only they let go of the bus
    const auto starvedIn = [&](const ProgramSurvey::Sheet &sheet) {
        const bool isServer = isScanTask(sheet.segment) && sheet.runners == server;
        return sheet.runners == 0 ? QList<int>()
               : isServer         ? ofGroup.starvedIn(sheet)
                                  : BusOwners(survey).starvedIn(sheet);
    };
    for (const auto &sheet : survey.sheets)
        starvedIn(sheet);
    ofGroup.beginNextTurn();
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const int row : starvedIn(sheet))
            remarks += BuildRemark{u"Este Dispositivo Nunca Trabaja: en Cada Vuelta Encuentra el "
                                   "Bus I2C Ocupado por Otro. Habilítelos por Turnos, Como Dice la "
                                   "Ayuda del Bus I2C"_s,
                                   row};
    return remarks;
}

QList<BuildRemark> findMissedTransferEnd(const ProgramSurvey &survey) {
    const Runners server = serverOf(survey);
    QList<BuildRemark> remarks;
    for (const auto &[operation, cell] :
         {std::pair(u"RD"_s, cell::softwareI2cRead), {u"WR"_s, cell::softwareI2cWrite}})
        for (const auto &sheet : survey.sheets) {
            const QString &flag = survey.sistema[cell];
            if (flag.isEmpty() || sheet.runners == 0 || sheet.runners != server
                || !isKeptFor(survey, sheet, operation, flag))
                continue;
            for (const int row : rowsBelowNextBegin(survey, sheet, operation, flag))
                remarks += BuildRemark{
                    u"Este Dispositivo Nunca Ve %1 en 1: Más Arriba la Transferencia Empieza de "
                    "Nuevo Apenas Termina. %2"_s.arg(
                        flag, sheet.sequence < 0
                                  ? u"Póngalo Encima de Ella"_s
                                  : u"Habilítela con Esa Bandera Negada, Como Dice la Ayuda del "
                                    "Bus I2C"_s),
                    row};
        }
    return remarks;
}
