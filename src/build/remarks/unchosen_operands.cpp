#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "build/resources/data_sheets.h"
#include "build/resources/scan_groups.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/name_uses.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "names/flags.h"

#include <QMap>
#include <QSet>

namespace {

/// The next block takes the result, or one below by "[[ BIT ]]" or by a name of its place.
bool isFollowedUp(const Programa61 &programa, int row) {
    bool takesBit = structureOf(programa, row) == Structure::Within;
    const int segment = segmentOfRow(programa, row);
    for (int below = row + 1; !takesBit && isInSegment(programa, below, segment); ++below)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString &operand = programa.Main(Programa61::OperandValue + index, below);
            takesBit |= operand == lastBitName || operand == u"[_ACUMULA_BOOL_]"
                        || operand.startsWith(u"[[B]]");
        }
    return takesBit;
}

bool leavesBit(const Programa61 &programa, const ProgramSurvey::Block &block) {
    for (int index = 0; index < block.operands.size(); ++index)
        if (block.operands[index] == lastBitName
            && OperandUse::of(programa, block.row, index).writes)
            return true;
    return false;
}

/// Who works with a name that nobody may have chosen, or with a variable.
struct Users {
    bool isRead = false, isWritten = false;
    int reader = 0, writer = 0; ///< rows of the first blocks that run; 0: there is none
    bool isShown = false;       ///< by a data sheet
    QString lowByte = {};       ///< the variable that is read with it as a word

    void add(const Programa61 &programa, const ProgramSurvey::Block &block, int index, bool runs) {
        const OperandUse use = OperandUse::of(programa, block.row, index);
        // A timer, an edge and a queue keep something there by themselves.
        const bool keeps = index == memoryOperand(programa, block.row)
                           || changesInput(programa, block.row, index)
                           || (block.operation == u"DS" && use.kind == u'W');
        const bool isAddress = !QStringView(u"BFW").contains(use.kind); // somebody may write there
        isRead |= keeps || !use.writes;
        isWritten |= keeps || use.writes || isAddress;
        if (!runs)
            return;
        if (!use.writes && reader == 0)
            reader = block.row;
        // From other outputs the next block may go on, and devices of the user's have more to do.
        const QString type = programa.Main(Programa61::OperandType + index, block.row);
        const bool isLoneCopy = block.operation == u"MB" && !isFollowedUp(programa, block.row);
        if ((type.endsWith(u'Q') || isLoneCopy) && use.writes && block.operation != u"ME"
            && writer == 0)
            writer = block.row;
    }
};

/// A block, the user's assembly or a master at the serial port goes by an address that only the
/// running program knows: that may be any variable's.
bool writesByAddress(const ProgramSurvey &survey) {
    constexpr int mayWrite = 2;
    if (wholeNumber(survey.sistema[cell::serialCommands]) & mayWrite
        && someGroupServes(survey.sistema, group::serialPort))
        return true;
    const Programa61 &programa = survey.programa;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int index = 0; index < block.operands.size(); ++index) {
                const QString type = programa.Main(Programa61::OperandType + index, block.row);
                if (OperandUse::of(programa, block.row, index).isIndirect
                    && (type.endsWith(u'Q') || type.endsWith(u'S')))
                    return true;
            }
    return survey.isInAssembly(u",X"_s);
}

/// It is the second byte, "TOTAL_BAJO", of what the converter presents with 16 bits.
bool isLowMeasured(const ProgramSurvey &survey, const Sistema61 &sistema, const QString &name) {
    for (int number = 0; number < converterChannelCount; ++number) {
        const ConverterChannel channel = converterChannel(sistema, number);
        const auto format = ConverterFormat::of(channel.format);
        if (thingNamed(survey.prepared, channel.variable).bytes == 1 && format && format->isWord()
            && name == Longvariables::separadas(channel.variable, 2).last())
            return true;
    }
    return false;
}

/// Without the variables of a converter or a keypad that is off, and without the list of flags and
/// the data sheets, which give nothing a value.
Sistema61 settingsInForce(const Sistema61 &settings) {
    Sistema61 sistema = withoutDataSheets(settings);
    removeFlags(sistema);
    if (!someGroupServes(sistema, group::keypad))
        for (Cell place = cell::keyStates; place.cell <= cell::keyCodeFalling.cell; ++place.cell)
            sistema.set(place, {});
    if (!someGroupServes(sistema, group::converter))
        for (int channel = 0; channel < converterChannelCount; ++channel)
            setConverterChannel(sistema, channel, {});
    return sistema;
}

/// The variables, the flags and the names with which new blocks come, and who works with them.
class NamesInUse {
public:
    explicit NamesInUse(const ProgramSurvey &survey)
        : m_survey(survey), m_sistema(settingsInForce(survey.sistema)) {
        for (const auto &[prefix, number] :
             {std::pair(cell::temporaryBitPrefix, u'A'), {cell::temporaryRegisterPrefix, u'0'}})
            m_users[u'[' + m_sistema[prefix] + number + u']'] = {};
        for (const Symbol &symbol : symbolsOf(m_sistema, SymbolArea::Variables))
            m_users[m_variables.emplace_back(Longvariables::presenta(symbol.name))] = {};
        for (const QString &byte : m_bytesOfFlags)
            for (const QString &flag : flagsOf(survey.sistema, byte))
                if (!flag.isEmpty()) {
                    m_byteOfFlag[flag] = byte;
                    m_users[flag] = {};
                }
        for (const auto &sheet : survey.sheets)
            for (const auto &block : sheet.blocks)
                for (int index = 0; index < block.operands.size(); ++index)
                    addUser(block, index, sheet.runners != 0);
        for (const DataSheetItem &item : shownItems(survey.sistema))
            addDataSheet(item);
        if (writesByAddress(survey))
            for (const QString &variable : std::as_const(m_variables))
                m_users[variable].isWritten = true;
    }

    /// One for all that somebody reads.
    QList<BuildRemark> remarksOnUnwritten() const {
        QStringList unwritten;
        for (const auto &[name, by] : m_users.asKeyValueRange())
            if ((by.reader > 0 || by.isShown) && !hasValue(name)
                && (by.lowByte.isEmpty() || !hasValue(by.lowByte)))
                unwritten += name;
        if (unwritten.isEmpty())
            return {};
        const int reader = m_users[unwritten.first()].reader;
        QString text =
            (reader > 0 ? u"Este Dispositivo Lee %1, que Ninguno Escribe: para Él Siempre Vale 0. "
                          "Elija lo que Debe Leer, o Configure Quien lo Escriba"_s
                        : u"Una Planilla Muestra %1, que Ningún Dispositivo Escribe: Siempre Vale "
                          "0. Elija lo que Debe Mostrar, o Configure Quien lo Escriba"_s)
                .arg(unwritten.first());
        if (unwritten.size() > 1)
            text += u". Tampoco Escribe Nadie "_s + unwritten.sliced(1).join(u", "_s);
        return {{text, reader, unwritten}};
    }

    /// On names of the system that only a block writes, as it came.
    QList<BuildRemark> remarksOnUnread() const {
        QList<BuildRemark> remarks;
        for (const auto &[name, by] : m_users.asKeyValueRange())
            if (!by.isRead && by.writer > 0 && name.startsWith(u'[') && !isUsedElsewhere(name))
                remarks +=
                    BuildRemark{u"Este Dispositivo Solo Cambia %1, que Ninguno Lee: no Hace Nada. "
                                "Elija su Salida"_s.arg(name),
                                by.writer};
        return remarks;
    }

private:
    void addUser(const ProgramSurvey::Block &block, int index, bool runs) {
        const QString &operand = block.operands[index];
        if (const auto found = m_users.find(OperandPart::of(operand).name);
            found != m_users.end()) {
            found->add(m_survey.programa, block, index, runs);
            addThoseBehind(block, index);
        } else if (operand.startsWith(u'{')) { // an expression of the user's
            for (const auto &[name, by] : m_users.asKeyValueRange())
                by.isWritten |= operand.contains(name);
        }
    }

    /// Blocks of words and of arrays go on to the variables behind the one that they name.
    void addThoseBehind(const ProgramSurvey::Block &block, int index) {
        constexpr int anyLength = 256;
        const auto &[row, operation, operands] = block;
        const OperandPart part = OperandPart::of(operands[index]);
        qsizetype variable = m_variables.indexOf(part.name);
        if (variable < 0)
            return;
        const auto lengthOf = [&](qsizetype each) {
            return std::max(1, thingNamed(m_survey.prepared, m_variables[each]).bytes);
        };
        const bool writes = OperandUse::of(m_survey.programa, row, index).writes;
        const bool isArray = QStringView(u"MQ DS RD WR ES EC").contains(operation);
        const int used = bytesUsed(m_survey.programa, m_survey.prepared.aliases, row, index);
        const bool isMeasured = !part.isIndexed && (!isArray || (!writes && used > 1));
        int bytes = isMeasured ? part.first + used : anyLength;
        if (!writes) {
            if (bytes == 2 && lengthOf(variable) == 1)
                m_users[part.name].lowByte = m_variables.value(variable + 1);
            else // or what stands behind it is
                m_users[part.name].isWritten |= bytes > lengthOf(variable);
        } else
            for (; bytes > 0 && variable < m_variables.size(); bytes -= lengthOf(variable++))
                m_users[m_variables[variable]].isWritten = true;
    }

    void addDataSheet(const DataSheetItem &item) {
        const qsizetype variable = m_variables.indexOf(item.variable);
        if (variable < 0)
            return;
        Users &by = m_users[item.variable];
        by.isShown = true;
        if (item.isWord && thingNamed(m_survey.prepared, item.variable).bytes == 1)
            by.lowByte = m_variables.value(variable + 1);
    }

    /// By a setting, a definition or the user's assembly.
    bool isUsedElsewhere(const QString &name) const {
        return isUsedInSettings(m_sistema, name) || isLowMeasured(m_survey, m_sistema, name)
               || m_survey.isInAssembly(m_survey.real(name))
               || m_survey.isInAssembly(u':' + name) // "<:PESO>"
               || std::ranges::any_of(
                   symbolsOf(m_sistema, SymbolArea::Definitions),
                   [&name](const QString &text) { return text.contains(name); },
                   &Symbol::companion);
    }

    bool hasOwnValue(const QString &name) const {
        return m_users.value(name).isWritten || isUsedElsewhere(name);
    }
    /// Or its byte has, whose flags blocks may also write one by one.
    bool hasValue(const QString &name) const {
        const QString byte = m_byteOfFlag.value(name);
        return hasOwnValue(name) || m_bytesOfFlags.contains(name)
               || (!byte.isEmpty() && hasOwnValue(byte));
    }

    const ProgramSurvey &m_survey;
    const Sistema61 m_sistema; ///< the settings that are in force
    const QStringList m_bytesOfFlags = flagBytes(m_survey.sistema);
    QMap<QString, QString> m_byteOfFlag;
    QStringList m_variables; ///< in their order in the memory
    QMap<QString, Users> m_users;
};

/// A functional module, "ANB:ES_MAYOR", leaves its last result to who calls it.
bool answersBit(const ProgramSurvey &survey, int segment) {
    const int module = segment::moduleOf(segment);
    return module >= 0 && left(survey.sistema[moduleName(module)], 3).contains(u'B');
}

} // namespace

QList<BuildRemark> findUnchosenOperand(const ProgramSurvey &survey) {
    const NamesInUse names(survey);
    return names.remarksOnUnwritten() + names.remarksOnUnread();
}

QList<BuildRemark> findUntakenResult(const ProgramSurvey &survey) {
    constexpr QStringView reckoning = u"AN OR XR GT LT EQ BN EN ND NL FD OS SD"; // and nothing else
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const int memory = memoryOperand(survey.programa, block.row);
            const QString count = memory < 0 ? QString() : block.operands[memory];
            const auto usesCount = [&](const ProgramSurvey::Block &other) {
                return other.row != block.row && other.operands.contains(count);
            };
            if (sheet.runners != 0 && !answersBit(survey, sheet.segment)
                && reckoning.contains(block.operation) && leavesBit(survey.programa, block)
                && !isFollowedUp(survey.programa, block.row)
                && (isWire(count) || !survey.hasBlock(usesCount)))
                remarks +=
                    BuildRemark{u"Nadie Toma el Resultado de Este Dispositivo: no Hace Nada. "
                                "Elija su Salida"_s,
                                block.row};
        }
    return remarks;
}
