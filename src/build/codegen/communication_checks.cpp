#include "build/codegen/communication_checks.h"

#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/resources/serial_plan.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

const QString busRoutine = u"I2CDEVICE"_s, lineRoutine = u"NRZDEVICE"_s;
constexpr QStringView noBus = u"FALTA ASIGNAR LOS PINES DEL BUS I2C";

/// Labels that exist only while a figure of the plans is not 0.
constexpr struct {
    QStringView figure, labels, refusal;
} serviceLabels[] = {
    {u"serialReceives", u"RXBUF_ RXCNT_ CNDATRX_ CNCOMRX_ FNCOMRX_ DRCOMRX_ 0,SCIFLG_ XON_RXD_",
     u"FALTA ASIGNAR LA RECEPCION DEL PUERTO SERIAL"},
    {u"serialSends", u"TXBUF_ TXCNT_ CNDATTX_ CNCOMTX_ FNCOMTX_ DRCOMTX_ 1,SCIFLG_",
     u"FALTA ASIGNAR LA TRANSMISION DEL PUERTO SERIAL"},
    {u"spiReceived", u"SPRXF_", u"FALTA ASIGNAR LA LONGITUD DEL BUFFER DE RECEPCION DE SPI"},
    {u"spiSent", u"SPTXF_", u"FALTA ASIGNAR LA LONGITUD DEL BUFFER DE TRANSMISION SPI"},
    {u"spiFrame", u"SPCNT_ SPWDG_", u"FALTA ASIGNAR LA LONGITUD DE UN BUFFER DEL SPI"},
    {u"i2cOn", u"I2CDEVICE_", noBus},
    {u"nrzOn", u"NRZDEVICE_", u"FALTA ASIGNAR LOS PINES DE LA COMUNICACION NRZ"},
};

class CommunicationChecker {
public:
    explicit CommunicationChecker(const BuildContext &context) : m_context(context) {
        for (const auto &[figure, labels, refusal] : serviceLabels)
            if (!has(figure))
                for (const QStringView label : labels.split(u' '))
                    m_refusals.insert(label.toString(), refusal);
    }

    /// A block that nobody runs must still be built.
    QString check(int row, bool runs) {
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString label = real(row, index);
            if (m_refusals.contains(label))
                return m_refusals[label].toString();
            if (runs)
                m_mentioned.insert(label);
            else
                m_idle.insert(label, row);
        }
        return checkBusBlock(row, runs);
    }

    /// When all blocks have been checked.
    std::optional<CompileFailure> checkCalls() const {
        for (const auto &[routine, isNeeded] :
             {std::pair(busRoutine, m_usesBus), {lineRoutine, has(u"nrzOn")}}) {
            const QString label = routine + u'_';
            if (!isNeeded || isCalled(label))
                continue;
            if (m_idle.contains(label))
                return CompileFailure{
                    u"NADIE EJECUTA ESTA RUTINA, Y SOLO ELLA LLAMA A "_s + routine, m_idle[label]};
            return CompileFailure{u"FALTA LLAMAR LA RUTINA "_s + routine};
        }
        return {};
    }

private:
    bool has(QStringView figure) const {
        return number(m_context.prepared.figures.value(figure.toString())) != 0;
    }

    QString real(int row, int index) const {
        const QString name = m_context.programa.Main(Programa61::OperandValue + index, row);
        return Aliastoreal(m_context.prepared.aliases, name).text;
    }

    bool isCalled(const QString &label) const {
        const Programa61 &programa = m_context.programa;
        return m_mentioned.contains(label) || programa.Rutinas.contains(label, Qt::CaseInsensitive)
               || programa.Devices.contains(label, Qt::CaseInsensitive);
    }

    QString checkBusBlock(int row, bool runs) {
        static const QRegularExpression busBlock(
            u"^(?:RD[BC]?([Mm])[FK]([KÑ])[Ww]|WR[BC]?[Ww][FK]([KÑ])([Mm]))"_s);
        const auto match = busBlock.match(m_context.programa.Main(Programa61::Instruction, row));
        if (!match.hasMatch())
            return {};
        m_usesBus = m_usesBus || runs;
        if (!has(u"i2cOn"))
            return noBus.toString();

        constexpr int lastSimpleAddress = 2047;
        const bool reads = match.hasCaptured(1);
        const int inner = reads ? 1 : 4, device = reads ? 2 : 3;
        const auto operand = [&](int group) {
            return real(row, operandAt(match.capturedStart(group)));
        };
        if (const int address = wholeNumber(operand(device)); address == 0 || address % 2 != 0)
            return u"VALOR NO VALIDO EN EL DISPOSITIVO I2C: SU DIRECCION DE 8 BITS ES PAR"_s;
        if (match.captured(device) != u"K") // it has no addresses inside
            return {};
        // The second byte of an address would be the first one of the data.
        if (has(u"i2cExtended")
            && wholeNumber(operand(device))
                   == wholeNumber(Aliastoreal(m_context.prepared.aliases, u"[RTC_DSXX]"_s).text))
            return u"VALOR NO VALIDO EN EL DISPOSITIVO I2C: [RTC_DSXX] NECESITA EL BUS SIMPLE"_s;
        if (match.captured(inner) != u"M")
            return {};
        if (!isNumber(operand(inner)))
            return u"VALOR NO VALIDO EN LA DIRECCION EXTERNA"_s;
        if (twosComplement(wholeNumber(operand(inner)), 16) > lastSimpleAddress
            && !has(u"i2cExtended"))
            return u"VALOR NO VALIDO EN LA DIRECCION EXTERNA: EL BUS SIMPLE LLEGA HASTA 2047"_s;
        return {};
    }

    const BuildContext &m_context;
    QHash<QString, QStringView> m_refusals;
    QSet<QString> m_mentioned;
    QHash<QString, int> m_idle; ///< what only blocks that nobody runs mention, and their rows
    bool m_usesBus = false;
};

} // namespace

QString checkChosenPorts(const Sistema61 &sistema) {
    const auto lacks = [&](QChar port) {
        return ofAllGroups(sistema, group::communication).contains(port)
               && !sistema[cell::communicationPorts].contains(port);
    };
    if (lacks(u'C'))
        return onlyOneSerialPort.toString();
    if (lacks(u'I'))
        return u"VALOR NO VALIDO EN PUERTOS DE COMUNICACION: USE EL BUS I2C POR SOFTWARE"_s;

    constexpr struct {
        Cell pin, needed;
        QStringView caption;
    } needs[] = {
        {cell::frameInputPin, cell::frameInputStart, u"EL BYTE INICIAL PARA RXD"},
        {cell::frameInputPin, cell::frameCounter, u"EL CONTADOR RXD-TXD"},
        {cell::frameOutputPin, cell::frameOutputStart, u"EL BYTE INICIAL PARA TXD"},
        {cell::frameOutputPin, cell::frameOutputLength, u"LA CANTIDAD DE BYTES PARA TXD"},
        {cell::frameOutputPin, cell::frameCounter, u"EL CONTADOR RXD-TXD"},
    };
    for (const auto &[pin, needed, caption] : needs)
        if (!trim(sistema[pin]).isEmpty() && trim(sistema[needed]).isEmpty())
            return u"FALTA ASIGNAR %1 DE LA COMUNICACION NRZ"_s.arg(caption);
    return {};
}

std::optional<CompileFailure> checkCommunicationOfBlocks(const BuildContext &context) {
    CommunicationChecker checker(context);
    for (const auto &[runners, runs, rows] :
         codedSheets(context.sistema, context.programa, context.prepared.aliases))
        for (const int row : rows)
            if (const QString refusal = checker.check(row, runs); !refusal.isEmpty())
                return CompileFailure{refusal, row};
    return checker.checkCalls();
}
