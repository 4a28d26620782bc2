#include "project/relied_services.h"

#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/resources/data_sheets.h"
#include "build/resources/display.h"
#include "build/resources/serial.h"
#include "build/resources/service_variables.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/editable_devices.h"
#include "model/program/name_uses.h"

#include <QSet>

#include <algorithm>

namespace {

// More of these is as good.
const QString dataSheets = u"las Planillas del Display"_s,
              receivedLength = u"la Longitud del Buffer RXD del Puerto Serial"_s,
              sentLength = u"la Longitud del Buffer TXD del Puerto Serial"_s;

class Reader {
public:
    Reader(const QList<BlockAt> &blocks, const Sistema61 &sistema)
        : m_blocks(blocks), m_operands(operandsOf(blocks)), m_sistema(sistema) {}

    ReliedServices read() {
        if (someGroupServes(m_sistema, group::display))
            readDisplay();
        if (someGroupServes(m_sistema, group::keypad) && someBlock(takesKeys))
            addConstant(u"el Código de Borrado del Teclado"_s, cell::keyClearCode);
        if (someGroupServes(m_sistema, group::serialPort))
            readSerialPort();
        if (!m_sistema[cell::softwareI2cData].isEmpty() && someBlock(usesI2cBus))
            addNumber(u"el Modo de Operación del Bus I2C"_s, cell::softwareI2cMode);
        readNames();
        return m_relied;
    }

private:
    bool someBlock(bool (*isMeant)(const Programa61 &, int row)) const {
        return std::ranges::any_of(
            m_blocks, [&](const BlockAt &block) { return isMeant(*block.programa, block.row); });
    }

    void add(const QString &setting, const QString &value) { m_relied.settings[setting] = value; }
    /// "32 {ASCII}", "9600    :    0 %"
    void addNumber(const QString &setting, Cell place) {
        add(setting, decimal(number(m_sistema[place])));
    }
    void addConstant(const QString &setting, Cell place) {
        const QString name = Quitamarca(m_sistema[place], u'(');
        const auto constant = findSymbol(m_sistema, SymbolArea::Constants, name);
        add(setting,
            constant ? symbolAt(m_sistema, SymbolArea::Constants, *constant).companion : name);
    }

    void readDisplay() {
        if (someBlock(showsOnDisplay)) {
            addNumber(u"el Caracter de Justificación del Display"_s, cell::displayFillCharacter);
            add(u"el Comodín del Display"_s, wildcardShown());
        }
        if (m_operands.contains(u"[RUTINA_LOADVIS]"_s))
            add(dataSheets, (dataSheetTexts(m_sistema) << QString()).join(u'\n'));
    }

    QString wildcardShown() const {
        const QString &wildcard = m_sistema[cell::displayWildcard];
        const bool isShown = std::ranges::any_of(m_operands, [&](const QString &operand) {
            return !wildcard.isEmpty() && formatOfOperand(operand) >= 0
                   && operand.contains(wildcard);
        });
        return isShown ? wildcard + m_sistema[cell::displayWildcardValue] : QString();
    }

    void readSerialPort() {
        const auto useSome = [this](std::initializer_list<Cell> places) {
            return std::ranges::any_of(places, [this](Cell place) {
                return !usedNames(m_operands, {m_sistema[place]}, u"[%1]"_s).isEmpty();
            });
        };
        const bool receives = useSome({cell::serialReceiveBuffer, cell::serialReceiveFlag,
                                       cell::serialReceiveCounter}),
                   sends = useSome({cell::serialTransmitBuffer, cell::serialTransmitFlag,
                                    cell::serialTransmitCount});
        if (receives || sends)
            readCharacters();
        if (receives) {
            addNumber(u"la Transmisión Simultánea del Puerto Serial"_s, cell::serialDuplex);
            addNumber(u"el Tiempo de Reposición del Puerto Serial"_s, cell::serialRestoreCycles);
            addNumber(receivedLength, cell::serialReceiveLength);
            add(u"los Caracteres o Tramas que Recibe el Puerto Serial"_s, charactersReceived());
        }
        if (sends) {
            addNumber(sentLength, cell::serialTransmitLength);
            add(u"el Caracter Final o las Tramas que Envía el Puerto Serial"_s,
                framesOf(row::serialTransmit));
        }
    }

    void readCharacters() {
        const QString &mode = m_sistema[cell::serialMode];
        const int bits = mode.isEmpty() ? serial::binary : wholeNumber(mode);
        addNumber(u"la Tasa de Baudios del Puerto Serial"_s, cell::serialRate);
        addNumber(u"la Cantidad de Bits del Puerto Serial"_s, cell::serialDataBits);
        add(u"la Paridad del Puerto Serial"_s,
            m_sistema[cell::serialParityFlag].isEmpty()
                ? QString()
                : decimal(number(m_sistema[cell::serialParity]) > 0));
        add(u"Convertir a ASCII, del Puerto Serial"_s, decimal(bits & serial::binary));
        add(u"XON / XOFF, del Puerto Serial"_s, decimal(bits & serial::flowControl));
        add(u"la Detección de Errores del Puerto Serial"_s, m_sistema[cell::serialCheck]);
        addNumber(u"el Buffer Compartido del Puerto Serial"_s, cell::serialSharedBuffer);
    }

    QString framesOf(int row) const {
        return serial::frameEntries(m_sistema, row).join(u'\n').remove(u" {ASCII}"_s);
    }
    /// Free frames have limits, which may be left out.
    QString charactersReceived() const {
        constexpr int lastCharacter = 255;
        if (serial::hasFrameTables(m_sistema))
            return framesOf(row::serialReceive);
        const QStringList limits = serial::frameEntries(m_sistema, row::serialReceive);
        const int largest = wholeNumber(limits.value(1));
        return u"%1-%2"_s.arg(wholeNumber(limits.value(0)))
            .arg(largest == 0 ? lastCharacter : largest);
    }

    /// A keypad's registers and the measures of the converter mean more than that they are such:
    /// see namesOfOtherMeaning().
    void readNames() {
        const auto addName = [this](const QString &name, const QString &purpose) {
            if (!usedNames(m_operands, {name}).isEmpty())
                m_relied.names[name] = purpose;
        };
        for (const ServiceVariable &variable : serviceVariables(m_sistema))
            if (variable.use != ServiceVariable::Use::Renews)
                addName(variable.name, variable.service);
        for (const ServiceFlag &flag : serviceFlags(m_sistema))
            addName(flag.name, flag.purpose);
        for (int point = 0; point < ChosenDisplay::mostDigits; ++point)
            addName(u'[' + m_sistema[inPairs(cell::displayPoints, point)] + u']',
                    u"el Punto %1 del Display"_s.arg(point + 1));
    }

    const QList<BlockAt> &m_blocks;
    const QStringList m_operands;
    const Sistema61 &m_sistema;
    ReliedServices m_relied;
};

/// The other one has all that blocks find in this one.
bool isAsGood(const QString &setting, const QString &other, const QString &value) {
    return other == value || (setting == dataSheets && other.startsWith(value))
           || ((setting == receivedLength || setting == sentLength)
               && number(other) > number(value));
}

/// "La Bandera de Enmascaramiento del Display"
QString asLine(const QString &what) {
    return upper(what.first(1)) + what.sliced(1);
}

} // namespace

QList<BlockAt> blocksAtWork(const ProgramDocument &program, const Programa61 &blocks,
                            const QList<int> &rows) {
    QList<BlockAt> atWork;
    const QString *devices = &program.programa.Devices;
    for (const int row : rows)
        atWork += {&blocks, row, devices};
    const Segments called = segmentsRunBy(program.sistema, program.programa, blocks, rows);
    for (int segment = 0; segment < segment::count; ++segment)
        if (called[std::size_t(segment)])
            for (const int row : blocksIn(program.programa, segment))
                atWork += {&program.programa, row, devices};
    return atWork;
}

QStringList operandsOf(const QList<BlockAt> &blocks) {
    QSet<QString> operands;
    for (const auto &[programa, row, devices] : blocks)
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const QString value = programa->Main(Programa61::OperandValue + operand, row);
            operands += value;
            if (value.startsWith(u"[["))
                for (const QString &name : namesInDevices(findDevice(*devices, value)))
                    operands += name;
        }
    QStringList sorted = operands.values();
    sorted.sort();
    return sorted;
}

ReliedServices ReliedServices::of(const QList<BlockAt> &blocks, const Sistema61 &sistema) {
    return Reader(blocks, sistema).read();
}

QStringList changedServices(const QList<BlockAt> &blocks, const Sistema61 &sistema,
                            const Sistema61 &other) {
    return ReliedServices::of(blocks, other).changedIn(ReliedServices::of(blocks, sistema));
}

QStringList ReliedServices::changedIn(const ReliedServices &other) const {
    QStringList changed;
    for (const auto &[setting, value] : settings.asKeyValueRange())
        if (other.settings.contains(setting) && !isAsGood(setting, other.settings[setting], value))
            changed += asLine(setting);
    for (const QString &name : (QSet<QString>(names.keyBegin(), names.keyEnd())
                                + QSet<QString>(other.names.keyBegin(), other.names.keyEnd())))
        if (names.value(name) != other.names.value(name))
            changed += asLine((names.contains(name) ? names : other.names)[name]) + u": "_s + name;
    changed.sort();
    return changed;
}
