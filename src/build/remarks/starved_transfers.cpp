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

struct Starved {
    int row;
    bool always; ///< or hardly ever served, since it asks for one turn
};

/// The transfers that have the bus, each until the next call of its service.
class BusOwners {
public:
    BusOwners(const ProgramSurvey &survey, const BriefBits &brief)
        : m_survey(survey), m_brief(brief) {}

    /// Those of the sheet that never get the bus, since one of these has it whenever they ask.
    QList<Starved> starvedIn(const ProgramSurvey::Sheet &sheet) {
        QList<Starved> starved;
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
            const auto hasOwner = [&](bool isServed) {
                return std::ranges::any_of(m_owners, [&](const Transfer &owner) {
                    return owner.isServed == isServed && owner.worksBefore(transfer);
                });
            };
            if (hasOwner(false))
                starved += {block.row, true};
            else if (asksBriefly(transfer, sheet) && hasOwner(true))
                starved += {block.row, false};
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
    /// For one turn, and not for one of a slower group, which lasts.
    bool asksBriefly(const Transfer &transfer, const ProgramSurvey::Sheet &sheet) const {
        const auto bit = m_brief.constFind(transfer.enabler);
        return bit != m_brief.cend() && transfer.sense == u"B"
               && (bit->group == scanGroupCount || sheet.runners >= groupBit(bit->group));
    }

    /// One above works whenever this one does not.
    bool takesTurns(const Transfer &transfer) const {
        return std::ranges::any_of(m_owners, [&](const Transfer &owner) {
            return owner.enabler == transfer.enabler && owner.sense != transfer.sense
                   && owner.nesting.branches == transfer.nesting.branches;
        });
    }

    const ProgramSurvey &m_survey;
    const BriefBits &m_brief;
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

/// A boolean that asks for a transfer until the flag of its end clears it.
struct Wish {
    int row, clearingRow;
    QString name, flag;
};

QList<Wish> wishesIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet) {
    QList<Wish> wishes;
    for (const auto &block : sheet.blocks) {
        const auto code =
            transferCode.match(survey.programa.Main(Programa61::Instruction, block.row));
        if (code.captured(1) + code.captured(2) != u"B")
            continue;
        const QString &flag =
            survey.sistema[code.hasCaptured(1) ? cell::softwareI2cRead : cell::softwareI2cWrite];
        for (const auto &other : sheet.blocks)
            if (other.operation == u"RS" && other.operands.value(0) == flag
                && other.operands.value(1) == block.operands[0])
                wishes += {block.row, other.row, block.operands[0], flag};
    }
    return wishes;
}

bool comeTogether(const ProgramSurvey &survey, const Wish &one, const Wish &other) {
    const auto sets = [](const ProgramSurvey::Block &block, const Wish &wish) {
        return block.operation == u"ST" && block.operands.value(1) == wish.name;
    };
    return survey.hasBlock([&](const auto &block) {
        return sets(block, one) && survey.hasBlock([&](const auto &second) {
            return sets(second, other) && second.operands[0] == block.operands[0];
        });
    });
}

/// The flag of the last end is still there, and clears the new wish before the transfer sees it.
bool isLostAnew(const ProgramSurvey &survey, const Wish &wish) {
    const auto [begin, end] = std::minmax(wish.row, wish.clearingRow);
    const auto comesTooLate = [&](const auto &block) {
        const bool isBetween = block.row > begin && block.row < end;
        return block.operation == u"ST" && block.operands.value(1) == wish.name
               && isBetween == (wish.row < wish.clearingRow);
    };
    return wish.flag == survey.sistema[cell::softwareI2cWrite] && survey.hasBlock(comesTooLate)
           && !survey.hasBlock([&](const auto &block) { return survey.writes(block, wish.flag); });
}

} // namespace

QList<BuildRemark> findLostTransfer(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets) {
        const QList<Wish> wishes = wishesIn(survey, sheet);
        for (const Wish &wish : wishes)
            if (std::ranges::any_of(wishes, [&](const Wish &first) {
                    return first.row < wish.row && first.flag == wish.flag
                           && first.name != wish.name && comeTogether(survey, first, wish);
                }))
                remarks += BuildRemark{
                    u"Cuando lo Piden Junto con el de Arriba, Este Dispositivo No Trabaja: el "
                    "Final del Otro También Borra %1. Use una Secuencia, con un Estado para Cada "
                    "Uno, Como Dice la Ayuda del Bus I2C"_s.arg(wish.name),
                    wish.row};
            else if (isLostAnew(survey, wish))
                remarks += BuildRemark{
                    u"Este Dispositivo Solo Guarda la Primera Vez: %1 Sigue en 1 Desde Entonces, y "
                    "Borra %2 Antes de que Él lo Vea. Ponga Justo Debajo de Él el que Borra %2"_s
                        .arg(wish.flag, wish.name),
                    wish.row};
    }
    return remarks;
}

QList<BuildRemark> findStarvedTransfer(const ProgramSurvey &survey) {
    const Runners server = serverOf(survey);
    BriefBits brief = briefBits(survey);
    brief.insert(survey.chipStarts, {});

    BusOwners ofGroup(survey, brief); // its tasks take turns, and only they let go of the bus
    QList<BuildRemark> remarks;
    for (const bool isFirstTurn : {true, false}) {
        if (!isFirstTurn)
            ofGroup.beginNextTurn();
        for (const auto &sheet : survey.sheets) {
            if (sheet.runners == 0)
                continue;
            const bool isServer = isScanTask(sheet.segment) && sheet.runners == server;
            for (const auto &[row, always] :
                 isServer ? ofGroup.starvedIn(sheet) : BusOwners(survey, brief).starvedIn(sheet)) {
                const QString &enabler = survey.programa.Main(Programa61::OperandValue, row);
                if ((enabler == survey.chipStarts) != isFirstTurn)
                    continue;
                remarks += BuildRemark{
                    always ? u"Este Dispositivo Nunca Trabaja: en Cada Vuelta Encuentra el Bus I2C "
                             "Ocupado por Otro. Habilítelos por Turnos, Como Dice la Ayuda del Bus "
                             "I2C"_s
                           : u"Este Dispositivo Pide el Bus I2C una Sola Vuelta, y Casi Siempre lo "
                             "Encuentra Ocupado por Otro: lo Pedido se Pierde. Recuérdelo en un "
                             "Booleano, Como Dice la Ayuda del Bus I2C"_s,
                    row};
            }
        }
    }
    return remarks;
}
