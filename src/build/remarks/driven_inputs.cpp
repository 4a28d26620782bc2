#include "build/remarks/finders.h"
#include "build/resources/ports.h"
#include "platform/numbers.h"

#include <QRegularExpression>

namespace {

/// Its nature makes an output of it that has no name, and the program neither gives it a value nor
/// turns it into an input by itself.
bool isHeld(const ProgramSurvey &survey, const PortPin &pin) {
    constexpr int firstOutputNature = 2, onlyOutput = 4;
    const Sistema61 &sistema = survey.sistema;
    const int nature = wholeNumber(sistema.Interfaz(pin.number, row::pinNatures));
    const bool isLetGoToRead = nature < onlyOutput && sistema[cell::sharedPorts].contains(pin.port);
    if (nature < firstOutputNature || isLetGoToRead
        || !sistema.Interfaz(pin.number, row::outputs).isEmpty())
        return false;
    const auto isSetUp = [&](const QString &label) {
        return survey.registers.contains(label.arg(pin.port), pin.bit.front());
    };
    return !isSetUp(u"DDR%1_"_s) && !isSetUp(u"PORT%1_"_s) && !isSetUp(u"SALE%1_"_s);
}

} // namespace

QList<BuildRemark> findDrivenInput(const ProgramSurvey &survey) {
    QStringList held; // "2,D"
    for (const Port &port : portsOf(survey.sistema))
        for (const PortPin &pin : port.pins)
            if (isHeld(survey, pin))
                held += pin.bit + u',' + port.suffix;
    static const QRegularExpression input(u"^([0-7],)(?:ENT|FLA|FLD)[RNL]([A-E])_$"_s);
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &[row, operation, operands] : sheet.blocks)
            for (const QString &operand : operands)
                if (const auto pin = input.match(survey.real(operand));
                    held.contains(pin.captured(1) + pin.captured(2)))
                    remarks += BuildRemark{
                        u"%1 no se Puede Leer: la Naturaleza de su Pin, %2%3, lo Hace una Salida, "
                        "que Siempre Entrega lo Mismo. Elija 0 ENTRA o 1 ENTRA PULL en la Página "
                        "E/S_Digital"_s.arg(operand, pin.captured(2), pin.captured(1).first(1)),
                        row};
    return remarks;
}
