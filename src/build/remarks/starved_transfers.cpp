#include "build/codegen/nesting.h"
#include "build/remarks/brief_bits.h"
#include "build/remarks/finders.h"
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
    bool isServed = false; ///< since it began: it may be over, but for those that ask only now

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
    /// With `brief`, those that ask for one turn, in which it is hardly ever free.
    QList<int> starvedIn(const ProgramSurvey::Sheet &sheet, const BriefBits &brief = {}) {
        QList<int> starved;
        FreeBus free(m_survey);
        for (Nesting nesting; const auto &block : sheet.blocks) {
            nesting.goOn(m_survey.programa, block.row);
            free.goOn(block, nesting);
            const auto code =
                transferCode.match(m_survey.programa.Main(Programa61::Instruction, block.row));
            if (!code.hasMatch()) {
                m_owners.removeIf(
                    [&](const Transfer &owner) { return m_survey.writes(block, owner.enabler); });
                for (Transfer &owner : m_owners)
                    owner.isServed |= block.operation == u"LL";
                continue;
            }
            const QString sense = code.captured(1) + code.captured(2);
            const Nesting around = free.apartFrom(nesting);
            const bool takesFree = !sense.isEmpty() && free.allows(block, sense[0], nesting);
            const Transfer always{block.row, u"[VERDADERO]"_s, u"B"_s, around};
            const Transfer transfer = sense.isEmpty() || takesFree
                                          ? always
                                          : Transfer{block.row, block.operands[0], sense, around};
            const auto bit = brief.constFind(transfer.enabler);
            const bool isBrief = bit != brief.cend() && transfer.sense == u"B"
                                 && (bit->group == scanGroupCount // one of a slower group lasts
                                     || sheet.runners >= groupBit(bit->group));
            if (std::ranges::any_of(m_owners, [&](const Transfer &owner) {
                    return owner.isServed <= isBrief && owner.worksBefore(transfer);
                }))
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

} // namespace

QList<BuildRemark> findStarvedTransfer(const ProgramSurvey &survey) {
    const Runners server = serverOf(survey);
    const QString chipStarts = u'[' + survey.sistema[cell::coldStartFlag] + u']';
    const auto asksAtStart = [&](int row) {
        return survey.programa.Main(Programa61::OperandValue, row) == chipStarts;
    };
    const auto starvedWith = [&](const BriefBits &brief) {
        BusOwners ofGroup(survey); // its tasks take turns, and only they let go of the bus
        const auto starvedInTurn = [&] {
            QList<int> rows;
            for (const auto &sheet : survey.sheets)
                if (isScanTask(sheet.segment) && sheet.runners == server && server != 0)
                    rows += ofGroup.starvedIn(sheet, brief);
                else if (sheet.runners != 0)
                    rows += BusOwners(survey).starvedIn(sheet, brief);
            return rows;
        };
        QList<int> first = starvedInTurn();
        ofGroup.beginNextTurn();
        QList<int> later = starvedInTurn();
        first.removeIf(std::not_fn(asksAtStart));
        later.removeIf(asksAtStart);
        return first + later;
    };
    BriefBits brief = briefBits(survey);
    brief.insert(chipStarts, {});
    const QList<int> never = starvedWith({});
    QList<BuildRemark> remarks;
    for (const int row : starvedWith(brief))
        remarks += BuildRemark{
            never.contains(row)
                ? u"Este Dispositivo Nunca Trabaja: en Cada Vuelta Encuentra el Bus I2C Ocupado "
                  "por Otro. Habilítelos por Turnos, Como Dice la Ayuda del Bus I2C"_s
                : u"Este Dispositivo Pide el Bus I2C una Sola Vuelta, y Casi Siempre lo Encuentra "
                  "Ocupado por Otro: lo Pedido se Pierde. Recuérdelo en un Booleano, Como Dice la "
                  "Ayuda del Bus I2C"_s,
            row};
    return remarks;
}
