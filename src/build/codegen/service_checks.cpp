#include "build/codegen/service_checks.h"

#include "build/codegen/configuration_checks.h"
#include "build/codegen/hmi_checks.h"
#include "build/codegen/idle_modules.h"
#include "build/codegen/operand_checks.h"
#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/resources/display.h"
#include "build/resources/pin_plan.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "build/resources/timer_plan.h"
#include "model/configuration/letter_lists.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr QStringView noFlashService = u"FALTA CONFIGURAR EL ALMACENAMIENTO EN FLASH";

/// The routines that the chip library offers to blocks. Each is a piece of a service, which an
/// interrupt could catch halfway.
constexpr struct {
    QStringView label, figure, refusal;
} systemRoutines[] = {
    {u"FSTERMINA_", u"flashGroup", noFlashService},
    {u"CONVERSOR_", u"converterGroup", u"FALTA CONFIGURAR LAS ENTRADAS ANALOGAS"},
    {u"TCLIMPIA_", u"keypadGroup", u"FALTA CONFIGURAR EL TECLADO"},
};

QString checkSystemRoutine(const BuildContext &context, int row, Runners runners) {
    const QString called = context.programa.Main(Programa61::OperandValue + 1, row);
    for (const auto &[label, figure, refusal] : systemRoutines) {
        if (called != label)
            continue;
        if (number(context.prepared.figures.value(figure.toString())) == 0)
            return refusal.toString();
        if (someAreInterrupts(runners))
            return u"ESTA RUTINA DEL SISTEMA NO SE PUEDE LLAMAR DESDE UNA INTERRUPCION"_s;
    }
    return {};
}

class ServiceChecker {
public:
    explicit ServiceChecker(const BuildContext &context)
        : m_sistema(context.sistema),
          m_programa(context.programa),
          m_prepared(context.prepared),
          m_refusals(refusalsOfIdleModules(context)),
          m_pacingTimers(refusalsOfPacingTimers(context)) {
        listEdgesThatNobodyReads();
        listInputsOfAbsentGroups();
        listWhatNobodyServes();
        for (int each = scanGroupCount - 1; each >= 0; --each)
            if (m_sistema.Interfaz(group::inputPorts, scanGroups[each]).contains(lowVoltagePort))
                m_groupOfVoltage = each;
    }

    QString check(int row, Runners runners) const {
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString name = operand(row, index);
            for (const QString &form : {name, real(name)})
                if (const auto refusal = m_refusals.constFind(form); refusal != m_refusals.cend())
                    return *refusal;
            if (const auto pacing = m_pacingTimers.constFind(real(name));
                pacing != m_pacingTimers.cend() && changesOperand(m_programa, row, index)
                && operationOf(m_programa, row) != u"RS") // who ends a pause stops nothing
                return *pacing;
            if (real(name) == m_voltageFalls && areSlowerThan(m_groupOfVoltage, runners))
                return u"%1 SOLO DURA UNA VUELTA DEL GRUPO QUE VIGILA EL VOLTAJE, Y ESTA TAREA ES "
                       "MAS LENTA"_s.arg(name);
        }
        return checkFlashBlock(row, runners);
    }

private:
    QString operand(int row, int index) const {
        return m_programa.Main(Programa61::OperandValue + index, row);
    }
    QString real(const QString &name) const { return Aliastoreal(m_prepared.aliases, name).text; }

    void listEdgesThatNobodyReads() {
        for (const Port &port : portsOf(m_sistema)) {
            if (isScannedInput(m_sistema, port.number))
                continue;
            for (const PortPin &pin : port.pins)
                for (const int names : {row::inputRises, row::inputFalls})
                    if (const QString name = m_sistema.Interfaz(pin.number, names); !name.isEmpty())
                        for (const QString &group : {u""_s, u"_R"_s, u"_N"_s, u"_L"_s})
                            m_refusals[name + group] =
                                u"%1 (%2)"_s.arg(needsScannedPort, port.suffix + pin.bit);
        }
    }

    /// Each group has the inputs in registers of its own, which only it writes.
    void listInputsOfAbsentGroups() {
        for (const ReadingGroup &group : absentReadingGroups(m_sistema))
            for (const Port &port : portsOf(m_sistema))
                for (const PortPin &pin : port.pins)
                    for (const PinKind &kind : pinKinds)
                        if (kind.isInput && group.reads(pin))
                            refuseInput(kind, port, pin, group.letter);
    }

    void refuseInput(const PinKind &kind, const Port &port, const PortPin &pin, QChar group) {
        const QString refusal =
            u"EL GRUPO DE TAREAS QUE BARRE ESTE PUERTO ESTA AUSENTE. DELE UNA FRECUENCIA, O BARRA "
            "EL PUERTO EN OTRO GRUPO (%1)"_s.arg(port.suffix + pin.bit);
        m_refusals[m_sistema.Interfaz(pin.number, kind.row) + u'_' + group] = refusal;
        m_refusals[u"[%1_%2_%3]"_s.arg(m_sistema[kind.prefix], group, port.suffix)] = refusal;
    }

    void listWhatNobodyServes() {
        for (int clock = 2; clock <= clockCount; ++clock)
            if (dividerOfClock(m_sistema, clock) == 0
                && !ofAllGroups(m_sistema, group::timing).isEmpty())
                m_refusals[u"%1,CLOCK_"_s.arg(clock)] =
                    u"%1 (RELOJ %2)"_s.arg(clockNeedsDivider, decimal(clock));
        if (m_sistema[cell::lowVoltageBit].isEmpty())
            for (const QString &flag : {u"[BAJO_VOLT]"_s, u"[CAE_VOLTA]"_s})
                m_refusals[real(flag)] = noLowVoltagePin.toString();
        refuseIdlePoints();
        if (!someGroupServes(m_sistema, group::flash))
            for (const QString &name : {u" FLASH_CNT "_s, m_sistema[cell::flashErasedBit],
                                        m_sistema[cell::flashWrittenBit]})
                m_refusals[u'[' + name + u']'] = noFlashService.toString();
    }

    /// Only digits of seven segments have decimal points.
    void refuseIdlePoints() {
        const bool isServed = someGroupServes(m_sistema, group::display);
        const auto display = ChosenDisplay::of(m_sistema);
        const int points = isServed && display.hasDigits() ? display.length : 0;
        const QString refusal = isServed ? u"EL DISPLAY NO TIENE ESTE PUNTO DECIMAL"_s
                                         : u"FALTA CONFIGURAR EL DISPLAY"_s;
        const QString label = u"PUNTOS_"_s;
        if (points == 0)
            m_refusals[label] = refusal;
        for (int bit = points; bit < ChosenDisplay::mostDigits; ++bit)
            m_refusals[decimal(bit) + u',' + label] = refusal;
    }

    QString checkFlashBlock(int row, Runners runners) const {
        static const QRegularExpression flashBlock(u"^(?:CL[BC]?|WR[BC]?[Ff])([KF])([Mm])N"_s);
        const auto match = flashBlock.match(m_programa.Main(Programa61::Instruction, row));
        if (!match.hasMatch())
            return {};
        if (!someGroupServes(m_sistema, group::flash))
            return noFlashService.toString();
        if (someAreInterrupts(runners))
            return u"LA FLASH NO SE PUEDE GRABAR DESDE UNA INTERRUPCION"_s;
        if (match.captured(2) == u"m") // where it points is known when it runs
            return {};

        const int last = operandAt(match.capturedStart(2));
        const QString name = operand(row, last), length = real(operand(row, last - 1));
        const int least = match.captured(1) == u"K" && isNumber(length) ? wholeNumber(length) : 0;
        const NamedThing array = thingNamed(m_prepared, name);
        if (array.thing == Thing::Array && array.bytes >= std::max(least, 1))
            return {};
        return u"EL DESTINO DEBE SER UN ARREGLO DE FLASH EN EL QUE QUEPAN LOS DATOS (%1)"_s.arg(
            name);
    }

    const Sistema61 &m_sistema;
    const Programa61 &m_programa;
    const Prepared &m_prepared;
    QHash<QString, QString> m_refusals; ///< by the operand, as a name or as the assembler takes it
    const QHash<QString, QString> m_pacingTimers; ///< the same, for blocks that write
    const QString m_voltageFalls = real(u"[CAE_VOLTA]"_s);
    int m_groupOfVoltage = scanGroupCount - 1; ///< that watches it
};

} // namespace

std::optional<CompileFailure> checkServicesOfBlocks(BuildContext &context) {
    const ServiceChecker checker(context);
    for (const auto &[runners, runs, rows] :
         codedSheets(context.sistema, context.programa, context.prepared.aliases))
        for (const int row : rows)
            for (const QString &refusal :
                 {checker.check(row, runners), checkHmiBlock(context, row, runners),
                  checkSystemRoutine(context, row, runners),
                  runs ? checkOperands(context, row) : QString()})
                if (!refusal.isEmpty())
                    return CompileFailure{refusal, row};
    return {};
}
