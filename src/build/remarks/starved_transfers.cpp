#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/codegen/transfer_ends.h"
#include "build/remarks/brief_bits.h"
#include "build/remarks/finders.h"
#include "build/resources/scan_tasks.h"
#include "model/program/rows.h"
#include "model/program/wires.h"
#include "platform/numbers.h"

#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <array>
#include <bit>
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
    bool waitsForFree = false; ///< it only asks when it knows that the bus is free
    bool isServed = false;     ///< since it began: it may be over

    bool isAlways() const { return enabler == u"[VERDADERO]" && sense == u"B"; }
    bool comesEachTurn() const { return isAlways() && nesting.branches.isEmpty(); }
    bool worksBefore(const Transfer &other) const {
        return row != other.row && nesting.encloses(other.nesting)
               && (isAlways() || (enabler == other.enabler && sense == other.sense));
    }
};

/// The block finds out whether the bus is free.
bool comparesControl(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    constexpr int busy = 128;
    return survey.programa.Main(Programa61::Instruction, block.row).startsWith(u"LTFK")
           && survey.real(block.operands[0]) == u"I2CCTL_"
           && wholeNumber(survey.real(block.operands[1])) == busy;
}

/// The flag by which a sheet knows that the bus is free. Who goes by it alone takes the bus as soon
/// as anybody could, like a block that always works.
class FreeBus {
public:
    explicit FreeBus(const ProgramSurvey &survey) : m_survey(survey) {}

    /// The next block of the sheet, with what is open around it.
    void goOn(const ProgramSurvey::Block &block, const Nesting &nesting) {
        const QString code = m_survey.programa.Main(Programa61::Instruction, block.row);
        if (code.startsWith(u"JP") && code[3] == u'A' && nesting.branches.endsWith(block.row)
            && allows(block, code[2], nesting))
            m_branches += block.row;
        if (code.startsWith(u"JP") && m_hints.contains(block.operands.value(0)))
            m_waiting += block.row;
        const bool compares = comparesControl(m_survey, block);
        if (compares || (block.operation == u"AN" && dependsOnIt(block.operands)))
            m_hints += block.operands.value(2);
        else
            m_hints.removeIf([&](const QString &flag) { return m_survey.writes(block, flag); });
        if (compares)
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

    /// The block asks at least that.
    bool isNeededBy(const ProgramSurvey::Block &block, const Nesting &nesting) const {
        return dependsOnIt(block.operands)
               || std::ranges::any_of(nesting.branches,
                                      [this](int row) { return m_waiting.contains(row); });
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

    bool dependsOnIt(const QStringList &operands) const {
        return std::ranges::any_of(
            operands, [this](const QString &operand) { return m_hints.contains(operand); });
    }

    const ProgramSurvey &m_survey;
    std::optional<Comparison> m_known;
    QStringList m_hints;   ///< the flags that are only on while the bus is free
    QList<int> m_waiting;  ///< the branches that one of them lets run
    QList<int> m_branches; ///< that run whenever the bus is free
};

bool callsService(const ProgramSurvey::Block &block) {
    return block.operation == u"LL" && block.operands.contains(u"I2CDEVICE"_s);
}

struct Missed {
    int row;
    QString enabler; ///< is on for one turn; empty: it always asks when others have taken the bus
};

/// The transfers that have the bus in most of the turns.
class BusOwners {
public:
    BusOwners(const ProgramSurvey &survey, const BriefBits &brief)
        : m_survey(survey), m_brief(brief) {}

    /// Those of the sheet that ask for one turn, in which one of these hardly ever lets them, or
    /// only when the bus is free, which others have taken by then.
    QList<Missed> missedIn(const ProgramSurvey::Sheet &sheet) {
        QList<Missed> missed;
        FreeBus free(m_survey);
        for (Nesting nesting; const auto &block : sheet.blocks) {
            nesting.goOn(m_survey.programa, block.row);
            free.goOn(block, nesting);
            const auto code =
                transferCode.match(m_survey.programa.Main(Programa61::Instruction, block.row));
            if (!code.hasMatch()) {
                m_owners.removeIf(
                    [&](const Transfer &owner) { return m_survey.writes(block, owner.enabler); });
                if (callsService(block))
                    serve();
                continue;
            }
            const QString sense = code.captured(1) + code.captured(2);
            const Nesting around = free.apartFrom(nesting);
            const bool takesFree = !sense.isEmpty() && free.allows(block, sense[0], nesting);
            const bool waitsForFree = takesFree || around.branches != nesting.branches;
            const Transfer always{block.row, u"[VERDADERO]"_s, u"B"_s, around, waitsForFree};
            const Transfer transfer =
                sense.isEmpty() || takesFree
                    ? always
                    : Transfer{block.row, block.operands[0], sense, around, waitsForFree};
            const QString enabler = briefEnabler(transfer, sheet);
            int before = 0, first = 0; // those that have the bus now and then, or take it now
            for (const Transfer &owner : std::as_const(m_owners))
                if (owner.worksBefore(transfer)) {
                    ++before;
                    first += owner.isServed ? 0 : owner.waitsForFree ? 2 : 1;
                }
            if (enabler.isEmpty() ? free.isNeededBy(block, nesting) && first > 1 : before > 0)
                missed += {block.row, enabler};
            // What hangs on a wire has its own enabler, and no bytes are no transfer.
            const bool standsAlone =
                takesFree || levelOf(m_survey.programa, block.row) == level::first;
            if (standsAlone && code.captured(3) == u"K")
                m_owners += takesTurns(transfer) ? always : transfer;
        }
        return missed;
    }

    void serve() {
        for (Transfer &owner : m_owners)
            owner.isServed = true;
    }

    /// Who takes it last in one turn may still have it in the next one.
    void beginNextTurn() {
        m_owners.removeIf([](const Transfer &owner) { return !owner.comesEachTurn(); });
    }

private:
    /// Its own one, one around it or one that calls the sheet, if that is on for one turn, and not
    /// of a slower group, where that lasts. Empty: there is none.
    QString briefEnabler(const Transfer &transfer, const ProgramSurvey::Sheet &sheet) const {
        const auto isBrief = [&](const QString &enabler) {
            const auto bit = m_brief.constFind(enabler);
            return bit != m_brief.cend()
                   && (bit->group == scanGroupCount || sheet.runners >= groupBit(bit->group));
        };
        if (transfer.sense == u"B" && isBrief(transfer.enabler))
            return transfer.enabler;
        QList<int> rows = transfer.nesting.branches;
        const auto callsSheet = [&](const SegmentCall &call) { return call.to == sheet.segment; };
        if (std::ranges::count_if(m_survey.calls, callsSheet) == 1)
            rows += std::ranges::find_if(m_survey.calls, callsSheet)->row;
        for (const int row : std::as_const(rows)) {
            const QString &enabler = m_survey.programa.Main(Programa61::OperandValue, row);
            const QString &code = m_survey.programa.Main(Programa61::Instruction, row);
            if ((code.startsWith(u"JPBA") || code.startsWith(u"LLBM")) && isBrief(enabler))
                return enabler;
        }
        return {};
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
            if (callsService(block))
                runners |= sheet.runners;
    return runners;
}

/// A boolean that asks for a transfer until the flag of its end clears it.
struct Wish {
    int row, clearingRow;
    QString name, flag;
    bool stays; ///< the flag, until another transfer begins
    Nesting nesting;
};

QList<Wish> wishesIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet) {
    QList<Wish> wishes;
    for (Nesting around; const auto &block : sheet.blocks) {
        around.goOn(survey.programa, block.row);
        const auto code =
            transferCode.match(survey.programa.Main(Programa61::Instruction, block.row));
        if (code.captured(1) + code.captured(2) != u"B")
            continue;
        const QString &flag =
            survey.sistema[code.hasCaptured(1) ? cell::softwareI2cRead : cell::softwareI2cWrite];
        for (Nesting nesting; const auto &other : sheet.blocks) {
            nesting.goOn(survey.programa, other.row);
            const QList<int> rows = nesting.branches + QList{other.row};
            const auto look = std::ranges::find_if(rows, [&](int row) {
                return survey.programa.Main(Programa61::OperandValue, row) == flag;
            });
            const bool isByBranch = look != rows.end() && *look != other.row;
            if (other.operation == u"RS" && other.operands.value(1) == block.operands[0]
                && look != rows.end()
                && (isByBranch || nesting.encloses(around) || around.encloses(nesting)))
                wishes += {block.row,
                           other.row,
                           block.operands[0],
                           flag,
                           endStays(survey.prepared.ownEnds.value({*look, 0})),
                           around};
            if (!wishes.isEmpty() && wishes.last().row == block.row)
                break;
        }
    }
    return wishes;
}

/// The rows of the transfers that each turn asks for.
QList<int> lastingIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet) {
    QList<int> rows;
    for (Nesting nesting; const auto &block : sheet.blocks) {
        nesting.goOn(survey.programa, block.row);
        const auto code =
            transferCode.match(survey.programa.Main(Programa61::Instruction, block.row));
        if (code.hasMatch() && nesting.branches.isEmpty()
            && (code.captured(1) + code.captured(2)).isEmpty())
            rows += block.row;
    }
    return rows;
}

/// The flag of the last end is still there, since nobody has asked after it, and clears the new
/// wish before the transfer sees it.
bool isLostAnew(const ProgramSurvey &survey, const Wish &wish) {
    const auto [begin, end] = std::minmax(wish.row, wish.clearingRow);
    const auto comesTooLate = [&](const auto &block) {
        const bool isBetween = block.row > begin && block.row < end;
        return block.operation == u"ST" && block.operands.value(1) == wish.name
               && isBetween == (wish.row < wish.clearingRow);
    };
    return wish.stays && survey.hasBlock(comesTooLate)
           && !survey.hasBlock([&](const auto &block) { return survey.writes(block, wish.flag); });
}

/// The transfers of a state that have not ended when it ends with the flag of one above them.
QList<int> leftIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet) {
    QList<int> rows;
    QSet<QStringList> asked;
    for (Nesting nesting; const auto &block : sheet.blocks) {
        nesting.goOn(survey.programa, block.row);
        const auto code =
            transferCode.match(survey.programa.Main(Programa61::Instruction, block.row));
        if (!code.hasMatch() || sheet.sequence < 0 || !nesting.branches.isEmpty())
            continue;
        const bool reads = block.operation == u"RD";
        const QString &flag =
            survey.sistema[reads ? cell::softwareI2cRead : cell::softwareI2cWrite];
        const QString sense = code.captured(1) + code.captured(2);
        const QStringList request{flag, sense, sense.isEmpty() ? QString() : block.operands[0]};
        if (asked.contains(request) && std::ranges::any_of(sheet.blocks, [&](const auto &other) {
                return other.operation == u"CE" && other.operands.value(0) == flag
                       && !survey.prepared.ownEnds.contains({other.row, 0});
            }))
            rows += block.row;
        asked += request;
    }
    return rows;
}

/// Before the tasks begin, nobody serves the bus: the first transfer has it until then.
QList<int> tooLateAtStart(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet) {
    if (sheet.segment != segment::initialization && sheet.segment != segment::coldStart)
        return {};
    QList<int> rows;
    bool isTaken = false;
    for (Nesting nesting; const auto &block : sheet.blocks) {
        nesting.goOn(survey.programa, block.row);
        const auto code =
            transferCode.match(survey.programa.Main(Programa61::Instruction, block.row));
        if (callsService(block))
            isTaken = false;
        else if (code.hasMatch() && isTaken)
            rows += block.row;
        else if (code.hasMatch())
            isTaken = nesting.branches.isEmpty() && (code.captured(1) + code.captured(2)).isEmpty();
    }
    return rows;
}

/// Two in a faster group always want the bus, and one of them is there first whenever it is free.
QList<BuildRemark> remarksOnSlowSheets(const ProgramSurvey &survey) {
    std::array<qsizetype, scanGroupCount> lasting{};
    for (const auto &sheet : survey.sheets)
        if (isScanTask(sheet.segment) && someAreGroups(sheet.runners))
            lasting[std::size_t(std::countr_zero(sheet.runners))] +=
                lastingIn(survey, sheet).size();
    const auto comesLate = [&](const ProgramSurvey::Sheet &sheet) {
        for (int faster = 0; faster < scanGroupCount; ++faster)
            if (lasting[std::size_t(faster)] > 1 && areSlowerThan(faster, sheet.runners))
                return true;
        return false;
    };
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : comesLate(sheet) ? sheet.blocks : QList<ProgramSurvey::Block>())
            if (usesI2cBus(survey.programa, block.row))
                remarks += BuildRemark{
                    u"Este Dispositivo Casi Nunca Halla Libre el Bus I2C: los de un Grupo Más "
                    "Rápido Siempre lo Toman Antes. Páselos Todos al Mismo Grupo"_s,
                    block.row};
    return remarks;
}

} // namespace

QList<BuildRemark> findLostTransfer(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const TransferFaults &faults = survey.prepared.transferFaults;
    for (const auto &[found, text] :
         {std::pair(&faults.sharedEnds,
                    u"Aquí %1 Habla de Todas las Transferencias, y Este Dispositivo Espera Una: "
                    "También Trabaja con el Final de Otra. Póngalo Justo Debajo de la Suya, Como "
                    "Dice la Ayuda del Bus I2C"_s),
          {&faults.doubtfulEnds,
           u"Este Dispositivo no Está Justo Debajo de su Transferencia: %1 Puede Hablar de Otra. "
           "Póngalo Ahí, Como Dice la Ayuda del Bus I2C"_s},
          {&faults.doubledWishes,
           u"Este Dispositivo Trabaja Dos Veces: al Terminar Halla Libre el Bus, y %1 Aún Vale 1. "
           "Borre %1 al Empezar, Como el Ejemplo 10_Esclavo_Modbus"_s},
          {&faults.missedEnds,
           u"Este Dispositivo Trabaja una Sola Vuelta, y %1 Llega Después: No lo Ve. Póngalo, con "
           "su Transferencia, Donde Trabaje en Cada Vuelta, y Pídala con un Booleano"_s}})
        for (const auto &[row, name] : found->asKeyValueRange())
            remarks += BuildRemark{text.arg(name), row};
    for (const auto &sheet : survey.sheets) {
        for (const int row : tooLateAtStart(survey, sheet))
            remarks +=
                BuildRemark{u"Este Dispositivo no Trabaja: Antes de que Empiecen las Tareas, "
                            "el Bus I2C Solo Atiende al Primero. Póngalo en una Tarea, y "
                            "Pídalo con [ARRANQUE], Como Dice la Ayuda del Bus I2C"_s,
                            row};
        for (const int row : leftIn(survey, sheet))
            remarks +=
                BuildRemark{u"Este Estado Termina con el Final del de Arriba, Antes que Este "
                            "Dispositivo. Use un Estado para Cada Uno, Como Dice la Ayuda "
                            "del Bus I2C"_s,
                            row};
        const auto service = std::ranges::find_if(sheet.blocks, callsService);
        const auto comesBefore = [&](int row, int other) { // in the turn that begins with a flag
            const auto inTurn = [&](int each) {
                return std::pair(service != sheet.blocks.end() && each < service->row, each);
            };
            return inTurn(row) < inTurn(other);
        };
        const QList<Wish> wishes = wishesIn(survey, sheet);
        for (const Wish &wish : wishes) {
            const bool isShared = std::ranges::any_of(wishes, [&](const Wish &other) {
                return other.flag == wish.flag && comesBefore(other.row, wish.row)
                       && other.name == wish.name
                       && (other.nesting.encloses(wish.nesting)
                           || wish.nesting.encloses(other.nesting));
            });
            if (isShared && comesBefore(wish.clearingRow, wish.row))
                remarks += BuildRemark{
                    u"Cuando lo Piden Junto con el de Arriba, Este Dispositivo No Trabaja: el "
                    "Final del Otro También Borra %1. Use una Secuencia, con un Estado para Cada "
                    "Uno, Como Dice la Ayuda del Bus I2C"_s.arg(wish.name),
                    wish.row};
            else if (comesBefore(wish.clearingRow, wish.row) && isLostAnew(survey, wish))
                remarks += BuildRemark{
                    u"Este Dispositivo Solo Guarda la Primera Vez: %1 Sigue en 1 Desde Entonces, y "
                    "Borra %2 Antes de que Él lo Vea. Ponga Justo Debajo de Él el que Borra %2"_s
                        .arg(wish.flag, wish.name),
                    wish.row};
        }
    }
    return remarks;
}

QList<BuildRemark> findStarvedTransfer(const ProgramSurvey &survey) {
    const bool statesWait = survey.hasBlock([&](const auto &block) { // until the bus is free
        return comparesControl(survey, block) && survey.hasBlock([&](const auto &change) {
            return change.operation == u"CE" && change.operands[0] == block.operands[2];
        });
    });
    const Runners server = serverOf(survey);
    BriefBits brief = briefBits(survey, Pulses::AndRepeated);
    brief.insert(survey.chipStarts, {});
    BusOwners ofGroup(survey, brief);
    QList<BuildRemark> remarks = remarksOnSlowSheets(survey);
    for (const bool isFirstTurn : {true, false}) {
        if (!isFirstTurn)
            ofGroup.beginNextTurn();
        BusOwners ofEachTurn = ofGroup; // for states and routines, wherever those are called
        ofEachTurn.serve();
        for (const auto &sheet : survey.sheets) {
            if (sheet.runners == 0)
                continue;
            const bool findsOwners = sheet.runners == server && (sheet.sequence < 0 || !statesWait);
            BusOwners ofSheet = findsOwners ? ofEachTurn : BusOwners(survey, brief);
            const bool isServer = isScanTask(sheet.segment) && sheet.runners == server;
            for (const auto &[row, enabler] : (isServer ? ofGroup : ofSheet).missedIn(sheet))
                if ((enabler == survey.chipStarts) == isFirstTurn)
                    remarks += BuildRemark{
                        enabler.isEmpty()
                            ? u"Este Dispositivo Nunca Trabaja: Solo Pide el Bus I2C Cuando Está "
                              "Libre, y los de Arriba Siempre lo Toman Antes. Póngalo Encima de "
                              "Ellos"_s
                            : u"Este Dispositivo Pide el Bus I2C una Sola Vuelta, y Casi Siempre "
                              "lo Encuentra Ocupado por Otro: lo Pedido se Pierde. Recuérdelo en "
                              "un Booleano, Como Dice la Ayuda del Bus I2C"_s,
                        row};
        }
    }
    const auto isTold = [&remarks](int row) {
        return std::ranges::find(remarks, row, &BuildRemark::row) != remarks.end();
    };
    for (const int row : survey.prepared.transferFaults.lostWishes)
        if (!isTold(row))
            remarks += BuildRemark{
                u"Este Dispositivo Pide el Bus I2C una Sola Vuelta, y Otro lo Ocupa a Menudo: lo "
                "Pedido se Pierde. Recuérdelo en un Booleano que Borra la Bandera, Como Dice la "
                "Ayuda del Bus I2C"_s,
                row};
    return remarks;
}
