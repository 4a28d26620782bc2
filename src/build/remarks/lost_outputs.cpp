#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/display.h"
#include "build/resources/pin_plan.h"
#include "build/resources/ports.h"
#include "model/program/rows.h"
#include "platform/numbers.h"

#include <QSet>

namespace {

/// Pins that a group writes, since others change at once, and "[VISUAL_0]" ... of the display.
QSet<QString> servedOutputs(const Sistema61 &sistema) {
    QSet<QString> names;
    if (someGroupServes(sistema, group::display))
        for (int field = 0; field < visualizerCount; ++field)
            names += u'[' + sistema[cell::formatPointerPrefix] + u'_' + decimal(field) + u']';
    for (const Port &port : portsOf(sistema))
        if (isScannedOutput(sistema, port.number))
            for (const PortPin &pin : port.pins)
                names += sistema.Interfaz(pin.number, row::outputs);
    names.remove({});
    return names;
}

const QString lostLevel =
    u"Lo que Este Dispositivo le Da a %1 se Pierde: Después Otro le Da Siempre su Propio Valor. "
    "Elija Otra Salida, o Una las Dos Entradas con un Dispositivo O"_s;
const QString lostField =
    u"Lo que Este Dispositivo Presenta en %1 no se Ve: Después Otro Presenta Ahí Siempre lo Suyo, "
    "en Todos los Formatos. Ponga Cada PRESENTACION Bajo la Condición que Elige su Formato"_s;

/// Goes from block to block and keeps the blocks that have set an output which nobody has looked at
/// yet.
class OutputWalk {
public:
    OutputWalk(const Programa61 &programa, const QSet<QString> &outputs)
        : m_programa(programa), m_outputs(outputs) {}

    QList<BuildRemark> visit(const ProgramSurvey::Block &block, Runners runners) {
        const auto &[row, operation, operands] = block;
        // Others look at what they like, but not at a field of the display. A loop may end before
        // it comes to the next block.
        if (QStringView(u"LL SE PE").contains(operation))
            m_unseen.removeIf([](const Write &write) { return !write.output.startsWith(u'['); });
        else if (operation == u"ME" || operation == u"WH")
            m_unseen.clear();
        if (levelOf(m_programa, row) == level::first) {
            m_lineIsEnabled = false;
            m_line = row;
        }
        m_lineIsEnabled |= mayBeDisabled(m_programa, row);
        m_nesting.goOn(m_programa, row);

        // What a sheet begins with, "RSBB [VERDADERO], LUZ", is there to be set anew.
        if (QStringView(u"ST RS").contains(operation) && !mayBeDisabled(m_programa, row))
            return {};
        QList<BuildRemark> remarks;
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const QString &name = operands[operand];
            if (!m_outputs.contains(name))
                continue;
            if (!OperandUse::of(m_programa, row, operand).writes || operation == u"TG") {
                m_unseen.removeIf([&](const Write &write) { return write.output == name; });
                m_seen += name;
            } else {
                const bool isNowAndThen =
                    m_lineIsEnabled || QStringView(u"ST RS QT").contains(operation);
                const Write write{row,      name, runners, isNowAndThen, m_seen.contains(name),
                                  m_nesting};
                for (const Write &earlier : m_unseen) {
                    const bool isSlower = runners > earlier.runners;
                    const Write &lost = isSlower ? write : earlier;
                    if (isSlower && earlier.goesOnFromThere)
                        continue;
                    if (earlier.row < m_line && isLost(lost, isSlower ? earlier : write))
                        remarks += BuildRemark{
                            (name.startsWith(u'[') ? lostField : lostLevel).arg(name), lost.row};
                }
                m_unseen.append(write);
            }
        }
        return remarks;
    }

private:
    /// A line that was only copied does no harm.
    bool isRepeated(int row, int later) const {
        for (int column = Programa61::OperandValue;
             column < Programa61::OperandValue + Programa61::operandCount; ++column)
            if (m_programa.Main(column, row) != m_programa.Main(column, later))
                return false;
        return m_programa.Main(Programa61::Instruction, row)
               == m_programa.Main(Programa61::Instruction, later);
    }

    struct Write {
        int row;
        QString output;
        Runners runners;
        bool isNowAndThen;
        bool goesOnFromThere; ///< a block before it has looked at what a slower task left
        Nesting nesting;
    };

    /// Of two tasks of one group the later one has the last word, else that of the faster group.
    bool isLost(const Write &write, const Write &last) const {
        return write.output == last.output && !last.isNowAndThen
               && last.nesting.encloses(write.nesting) && !isRepeated(write.row, last.row);
    }

    const Programa61 &m_programa;
    const QSet<QString> &m_outputs;
    QList<Write> m_unseen;
    QSet<QString> m_seen;
    Nesting m_nesting;
    int m_line = 0; ///< its first row; what it hands on is not lost
    bool m_lineIsEnabled = false;
};

} // namespace

QList<BuildRemark> findLostOutput(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const QSet<QString> outputs = servedOutputs(survey.sistema);
    if (outputs.isEmpty())
        return remarks;
    OutputWalk tasks(survey.programa, outputs); // they follow each other
    for (const auto &sheet : survey.sheets) {
        if (sheet.runners == 0)
            continue;
        OutputWalk called(survey.programa, outputs);
        OutputWalk &walk = isScanTask(sheet.segment) ? tasks : called;
        for (const auto &block : sheet.blocks)
            remarks += walk.visit(block, sheet.runners);
    }
    return remarks;
}
