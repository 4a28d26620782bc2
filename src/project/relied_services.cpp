#include "project/relied_services.h"

#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/resources/bus_plans.h"
#include "build/resources/data_sheets.h"
#include "build/resources/display.h"
#include "build/resources/keypad.h"
#include "build/resources/named_things.h"
#include "build/resources/scan_groups.h"
#include "build/resources/serial.h"
#include "build/resources/service_plan.h"
#include "build/resources/service_variables.h"
#include "build/templates/alias_names.h"
#include "model/program/editable_devices.h"
#include "model/program/name_uses.h"
#include "project/added_routines.h"

#include <QSet>

#include <algorithm>

namespace {

// More of these is as good.
const QString dataSheets = u"las Planillas del Display"_s,
              hearing = u"la Transmisión Simultánea del Puerto Serial"_s,
              receivedLength = u"la Longitud del Buffer RXD del Puerto Serial"_s,
              sentLength = u"la Longitud del Buffer TXD del Puerto Serial"_s;
// On other lines may be another keypad, which needs others for the same digits.
const QString keyCodes = u"los Códigos de las Teclas del Teclado"_s;

bool takesText(const Programa61 &programa, int row) {
    return operationOf(programa, row) == u"DA";
}

class Reader {
public:
    Reader(const QList<BlockAt> &blocks, const Sistema61 &sistema)
        : m_blocks(blocks), m_operands(operandsOf(blocks)), m_sistema(sistema) {
        addValueNames(sistema, m_constants);
    }

    ReliedServices read() {
        if (someGroupServes(m_sistema, group::display))
            readDisplay();
        if (someGroupServes(m_sistema, group::keypad) && someBlock(takesKeys))
            readKeypad();
        if (someGroupServes(m_sistema, group::serialPort))
            readSerialPort();
        if (servesSpi(m_sistema))
            readSpi();
        if (isSet(cell::softwareI2cData) && someBlock(usesI2cBus))
            addNumber(u"el Modo de Operación del Bus I2C"_s, cell::softwareI2cMode);
        if (isSet(cell::frameInputPin)
            && usesSome({cell::frameInputStart, cell::frameCounter, cell::frameSum}, u"%1"_s))
            addNumber(u"la Cantidad de Bytes para RXD de la Línea NRZ"_s, cell::frameInputLength,
                      thingsOf(m_sistema, {}).value(m_sistema[cell::frameInputStart]).room);
        readNames();
        return m_relied;
    }

private:
    bool someBlock(bool (*isMeant)(const Programa61 &, int row)) const {
        return std::ranges::any_of(
            m_blocks, [&](const BlockAt &block) { return isMeant(*block.programa, block.row); });
    }

    bool isSet(Cell place) const { return !m_sistema[place].isEmpty(); }
    /// The names in these cells, in the form that operands have them.
    bool usesSome(const QList<Cell> &places, const QString &form = u"[%1]"_s) const {
        return std::ranges::any_of(places, [&](Cell place) {
            return isSet(place) && !usedNames(m_operands, {m_sistema[place]}, form).isEmpty();
        });
    }

    void add(const QString &setting, const QString &value) { m_relied.settings[setting] = value; }
    /// "32 {ASCII}", "9600    :    0 %", "(TOPE)"
    void addNumber(const QString &setting, Cell place, int whenEmpty = 0) {
        const QString &text = m_sistema[place];
        const QString value = text.startsWith(u'(') ? Aliastoreal(m_constants, text).text : text;
        add(setting, decimal(text.isEmpty() ? whenEmpty : number(value)));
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

    void readKeypad() {
        addNumber(u"el Código de Borrado del Teclado"_s, cell::keyClearCode, noKeyCode);
        QStringList lines, codes;
        for (const Cell place :
             {cell::keyRoutine, cell::keySerialPins, cell::keySerialSelect, cell::keySerialReturn,
              cell::keyScanPort, cell::keyScanBits, cell::keyReturnPort, cell::keyReturnBits})
            lines += m_sistema[place];
        for (const int code : codesOfKeys(m_sistema))
            codes += decimal(code);
        add(keyCodes, lines.join(u' ') + u'\n' + codes.join(u' '));
        if (someBlock(takesText))
            add(u"la Cadena de Digitación Alfanumérica del Teclado"_s, m_sistema[cell::keyTexts]);
    }

    /// An address stands in front of each frame. That of a slave is its own.
    void readSpi() {
        QList<Cell> ownNames; // "[SPI_BUFFER_TX]"
        for (int cell = 0; cell < listLength; ++cell)
            ownNames += Cell{cell, row::synchronousPort};
        if (!usesSome(ownNames)
            && !usesSome({cell::spiControlFlag, cell::spiShiftRegister}, u"%1"_s))
            return;
        const bool isMaster = number(m_sistema[cell::spiMaster]) != 0,
                   isAddressed = isSet(cell::spiAddress) || isSet(cell::spiAddressRegister);
        add(u"el Modo Maestro o Esclavo del SPI"_s, decimal(isMaster));
        if (isMaster)
            addNumber(u"la Tasa de Velocidad del SPI"_s, cell::spiRate, usualSpiDivider);
        addNumber(u"la Longitud del Buffer de Recepción del SPI"_s, cell::spiReceiveLength);
        addNumber(u"la Longitud del Buffer de Transmisión del SPI"_s, cell::spiTransmitLength);
        const QString spiAddress = u"la Dirección Esclava del SPI"_s;
        if (isMaster && isSet(cell::spiAddress))
            addNumber(spiAddress, cell::spiAddress);
        else
            add(spiAddress, isAddressed ? u"+"_s : QString());
    }

    void readSerialPort() {
        const bool receives = usesSome({cell::serialReceiveBuffer, cell::serialReceiveFlag,
                                        cell::serialReceiveCounter}),
                   sends = usesSome({cell::serialTransmitBuffer, cell::serialTransmitFlag,
                                     cell::serialTransmitCount});
        if (receives || sends)
            readCharacters();
        if (receives) {
            // One that takes turns misses what comes while it sends.
            const bool sendsToo =
                wholeNumber(ofAllGroups(m_sistema, group::serialPort)) & serial::sends;
            add(hearing, decimal(!sendsToo || number(m_sistema[cell::serialDuplex]) != 0));
            addNumber(u"el Tiempo de Reposición del Puerto Serial"_s, cell::serialRestoreCycles);
            addNumber(receivedLength, cell::serialReceiveLength, serial::shortestBuffer);
            add(u"los Caracteres o Tramas que Recibe el Puerto Serial"_s, charactersReceived());
        }
        if (sends) {
            addNumber(sentLength, cell::serialTransmitLength, serial::shortestBuffer);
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
        const bool hasTables = serial::hasFrameTables(m_sistema);
        add(u"la Detección de Errores del Puerto Serial"_s,
            hasTables && !isSet(cell::serialCheck) ? u"0"_s : m_sistema[cell::serialCheck]);
        addNumber(u"el Buffer Compartido del Puerto Serial"_s, cell::serialSharedBuffer);
        if (!(bits & serial::binary))
            addNumber(u"el Caracter de Cambio ASCII del Puerto Serial"_s,
                      cell::serialModeCharacter);
        if (bits & serial::flowControl) {
            addNumber(u"el Caracter de XON del Puerto Serial"_s, cell::serialXon);
            addNumber(u"el Caracter de XOFF del Puerto Serial"_s, cell::serialXoff);
        }
        // It stands in front of each free frame. Which one it is, is this station's own matter.
        if (!hasTables)
            add(u"la Identidad del Puerto Serial"_s,
                decimal(isSet(cell::serialIdentity) || isSet(cell::serialIdentityRegister)
                        || isSet(cell::serialPolledStation)));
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
    AliasTable m_constants;
    ReliedServices m_relied;
};

/// The other one has all that blocks find in this one.
bool isAsGood(const QString &setting, const QString &other, const QString &value) {
    return other == value || (setting == dataSheets && other.startsWith(value))
           || ((setting == hearing || setting == receivedLength || setting == sentLength)
               && number(other) > number(value))
           || (setting == keyCodes && other.section(u'\n', 0, 0) != value.section(u'\n', 0, 0));
}

/// "La Bandera de Enmascaramiento del Display"
QString asLine(const QString &what) {
    return upper(what.first(1)) + what.sliced(1);
}

} // namespace

QList<BlockAt> blocksAtWork(const ProgramDocument &program, const Programa61 &blocks,
                            const QList<int> &rows) {
    QList<BlockAt> atWork;
    for (const int row : rows)
        atWork += {&blocks, row, &program.programa};
    const Segments called = segmentsRunBy(program.sistema, program.programa, blocks, rows);
    for (int segment = 0; segment < segment::count; ++segment)
        if (called[std::size_t(segment)])
            for (const int row : blocksIn(program.programa, segment))
                atWork += {&program.programa, row, &program.programa};
    return atWork;
}

QStringList operandsOf(const QList<BlockAt> &blocks) {
    QSet<QString> operands;
    for (const auto &[programa, row, user] : blocks)
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const QString value = programa->Main(Programa61::OperandValue + operand, row);
            operands += value;
            if (value.startsWith(u"[["))
                for (const QString &name : namesInDevices(findDevice(user->Devices, value)))
                    operands += name;
        }
    if (!blocks.isEmpty())
        for (const QString &name : namesInRoutines(*blocks.first().user, operands.values()))
            operands += name;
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
