#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "build/resources/data_sheets.h"
#include "build/resources/display.h"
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

/// The next block takes the result, or one below by "[[ BIT ]]" or the register's name.
bool isFollowedUp(const Programa61 &programa, int row) {
    bool takesBit = structureOf(programa, row) == Structure::Within;
    const int segment = segmentOfRow(programa, row);
    for (int below = row + 1; !takesBit && isInSegment(programa, below, segment); ++below)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString &operand = programa.Main(Programa61::OperandValue + index, below);
            takesBit |= operand == lastBitName || operand.startsWith(u"[[B]]");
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
                           || (block.operation == u"DS" && QStringView(u"FW").contains(use.kind));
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
using UsersByName = QMap<QString, Users>;

/// Blocks of words and of arrays go on to the variables behind the one that they name.
void addThoseBehind(UsersByName &users, const QStringList &variables, const ProgramSurvey &survey,
                    const ProgramSurvey::Block &block, int index) {
    constexpr int anyLength = 256;
    const auto &[row, operation, operands] = block;
    const OperandPart part = OperandPart::of(operands[index]);
    qsizetype variable = variables.indexOf(part.name);
    if (variable < 0)
        return;
    const auto lengthOf = [&](qsizetype each) {
        return std::max(1, thingNamed(survey.prepared, variables[each]).bytes);
    };
    const bool writes = OperandUse::of(survey.programa, row, index).writes;
    const bool isArray = QStringView(u"MQ DS DC RD WR ES EC").contains(operation);
    const int used = bytesUsed(survey.programa, survey.prepared.aliases, row, index);
    const bool isMeasured = !part.isIndexed && (!isArray || (!writes && used > 1));
    int bytes = isMeasured ? part.first + used : anyLength;
    if (!writes) {
        if (bytes == 2 && lengthOf(variable) == 1)
            users[part.name].lowByte = variables.value(variable + 1);
        else // or what stands behind it is
            users[part.name].isWritten |= bytes > lengthOf(variable);
    } else
        for (; bytes > 0 && variable < variables.size(); bytes -= lengthOf(variable++))
            users[variables[variable]].isWritten = true;
}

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

/// A functional module, "ANB:ES_MAYOR", leaves its last result to who calls it.
bool answersBit(const ProgramSurvey &survey, int segment) {
    const int module = segment::moduleOf(segment);
    return module >= 0 && left(survey.sistema[moduleName(module)], 3).contains(u'B');
}

/// How many fields of the format get a variable from data sheets. One that a block calls goes on
/// with those of the sheet before it.
int fieldsShown(const QList<DataSheet> &sheets, int format) {
    qsizetype most = 0, own = visualizerCount;
    for (const DataSheet &sheet : sheets) {
        most = std::max(most, sheet.items.size());
        if (sheet.format == format)
            own = std::min(own, sheet.items.size());
    }
    return int(std::min(most, own));
}

} // namespace

QList<BuildRemark> findUnchosenOperand(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const Sistema61 sistema = settingsInForce(survey.sistema);
    UsersByName users;
    for (const auto &[prefix, number] :
         {std::pair(cell::temporaryBitPrefix, u'A'), {cell::temporaryRegisterPrefix, u'0'}})
        users[u'[' + sistema[prefix] + number + u']'] = {};
    QStringList variables; // in their order in the memory
    for (const Symbol &symbol : symbolsOf(sistema, SymbolArea::Variables))
        users[variables.emplace_back(Longvariables::presenta(symbol.name))] = {};
    const QStringList bytesOfFlags = flagBytes(survey.sistema);
    QMap<QString, QString> byteOfFlag;
    for (const QString &byte : bytesOfFlags)
        for (const QString &flag : flagsOf(survey.sistema, byte))
            if (!flag.isEmpty()) {
                byteOfFlag[flag] = byte;
                users[flag] = {};
            }

    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int index = 0; index < block.operands.size(); ++index) {
                const QString &operand = block.operands[index];
                if (const auto found = users.find(OperandPart::of(operand).name);
                    found != users.end()) {
                    found->add(survey.programa, block, index, sheet.runners != 0);
                    addThoseBehind(users, variables, survey, block, index);
                } else if (operand.startsWith(u'{')) { // an expression of the user's
                    for (const auto &[name, by] : users.asKeyValueRange())
                        by.isWritten |= operand.contains(name);
                }
            }
    for (const auto &[name, isWord, isHexadecimal] : shownItems(survey.sistema))
        if (const qsizetype variable = variables.indexOf(name); variable >= 0) {
            users[name].isShown = true;
            if (isWord && thingNamed(survey.prepared, name).bytes == 1)
                users[name].lowByte = variables.value(variable + 1);
        }
    if (writesByAddress(survey))
        for (const QString &variable : std::as_const(variables))
            users[variable].isWritten = true;
    const auto isUsedElsewhere = [&](const QString &name) {
        return isUsedInSettings(sistema, name) || isLowMeasured(survey, sistema, name)
               || survey.isInAssembly(survey.real(name))
               || survey.isInAssembly(u':' + name) // "<:PESO>"

               || std::ranges::any_of(
                   symbolsOf(sistema, SymbolArea::Definitions),
                   [&name](const QString &text) { return text.contains(name); },
                   &Symbol::companion);
    };
    const auto hasOwnValue = [&](const QString &name) {
        return users.value(name).isWritten || isUsedElsewhere(name);
    };
    const auto hasValue = [&](const QString &name) {
        const QString byte = byteOfFlag.value(name);
        return hasOwnValue(name) || bytesOfFlags.contains(name)
               || (!byte.isEmpty() && hasOwnValue(byte));
    };
    QStringList unwritten;
    for (const auto &[name, by] : users.asKeyValueRange())
        if ((by.reader > 0 || by.isShown) && !hasValue(name)
            && (by.lowByte.isEmpty() || !hasValue(by.lowByte)))
            unwritten += name;
    if (!unwritten.isEmpty()) {
        const QString &first = unwritten.first();
        QString text = (users[first].reader > 0
                            ? u"Este Dispositivo Lee %1, que Ninguno Escribe: para Él Siempre Vale "
                              "0. Elija lo que Debe Leer, o Configure Quien lo Escriba"_s
                            : u"Una Planilla Muestra %1, que Ningún Dispositivo Escribe: Siempre "
                              "Vale 0. Elija lo que Debe Mostrar, o Configure Quien lo Escriba"_s)
                           .arg(first);
        if (unwritten.size() > 1)
            text += u". Tampoco Escribe Nadie "_s + unwritten.sliced(1).join(u", "_s);
        remarks += BuildRemark{text, users[first].reader, unwritten};
    }
    for (const auto &[name, by] : users.asKeyValueRange()) {
        if (!by.isRead && by.writer > 0 && name.startsWith(u'[') && !isUsedElsewhere(name))
            remarks +=
                BuildRemark{u"Este Dispositivo Solo Cambia %1, que Ninguno Lee: no Hace Nada. "
                            "Elija su Salida"_s.arg(name),
                            by.writer};
    }
    return remarks;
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

QList<BuildRemark> findUnchosenField(const ProgramSurvey &survey) {
    const Sistema61 &sistema = survey.sistema;
    const Programa61 &programa = survey.programa;
    const QString label = u"PVIS"_s;
    if (!someGroupServes(sistema, group::display) || survey.isInAssembly(label))
        return {};

    QSet<int> formats = {0}; // the display begins with it
    QSet<QString> chosen;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString operand = programa.Main(Programa61::OperandValue + index, row);
            if (callsFormat(programa.Main(Programa61::Instruction, row), operand))
                formats += formatOfOperand(operand);
            else if (operand.startsWith(u'['))
                chosen += survey.real(operand);
        }
    const QList<DataSheet> sheets = shownDataSheets(sistema);
    for (const DataSheet &sheet : sheets)
        formats += sheet.format;
    QString text;
    QStringList missing; // all formats show the same in a field
    for (int format = 0; format < formatCount; ++format) {
        const int fields = formats.contains(format) && hasFormat(sistema, format)
                               ? layOutFormat(sistema, sistema[formatCell(format)]).fields
                               : 0;
        for (int field = fieldsShown(sheets, format); field < fields; ++field) {
            const QString pointer =
                u"[%1_%2]"_s.arg(sistema[cell::formatPointerPrefix], decimal(field));
            if (chosen.contains(label + decimal(field) + u'_') || missing.contains(pointer))
                continue;
            if (missing.isEmpty())
                text = u"Ningún Dispositivo Dice qué Muestra el Campo %1 del Formato %2. %4Ponga "
                       "una PRESENTACION en %3, o Quite ese Campo. Cada Campo Tiene Hasta Cuatro "
                       "Cifras"_s.arg(decimal(field + 1), zeroPadded(format, 2), pointer,
                                      sheets.isEmpty() ? QString()
                                                       : u"Agregue su Variable a la Planilla, "_s);
            missing += pointer;
        }
    }
    if (missing.isEmpty())
        return {};
    if (missing.size() > 1)
        text += u". También Falta en "_s + missing.sliced(1).join(u", "_s);
    return {{text, 0, missing}};
}
