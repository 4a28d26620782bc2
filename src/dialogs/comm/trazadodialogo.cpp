#include "dialogs/comm/trazadodialogo.h"

#include "build/resources/trace_map.h"
#include "dialogs/comm/pin_row.h"
#include "dialogs/operands/scan_group_row.h"
#include "dialogs/operands/traceable_names.h"
#include "peripherals/wiring.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"
#include "workbench/workbench.h"

bool Trazadodialogo::load() {
    if (m_variables.isEmpty() && !listVariables())
        return false;
    const Sistema61 &cells = sistema();
    m_group = canTrace() ? Tareabarrido::buscar(cells, group::tracing) : noGroup;
    m_pin = cells[cell::tracePin];
    m_first = canTrace() ? cells[cell::firstTraced] : QString();
    m_last = canTrace() ? cells[cell::lastTraced] : QString();
    return true;
}

/// Only a compile knows them. It runs with the trace off: a setting of this dialog that the
/// compiler refuses must not keep the dialog from opening.
bool Trazadodialogo::listVariables() {
    Marks &marks = workbench().open.programa.marks;
    const bool isStale = marks.Compilable || !workbench().compila.result().succeeded;
    const int tracing = isStale ? Tareabarrido::buscar(sistema(), group::tracing) : noGroup;
    if (isStale)
        workbench().prepared.trace = {};
    if (tracing != noGroup)
        markOnlyGroup(sistema(), group::tracing, noGroup, u"1"_s);
    m_variables = Listatrazables(workbench()).value_or(QStringList());
    if (tracing != noGroup) {
        markOnlyGroup(sistema(), group::tracing, tracing, u"1"_s);
        Actualizable(marks, u"_EC");
    }
    return !m_variables.isEmpty();
}

bool Trazadodialogo::canTrace() const {
    return wholeNumber(sistema()[cell::onlineProgramming]) % 2 != 0;
}

void Trazadodialogo::describe(Dialogo61 &dialogo) {
    DialogPage &page = dialogo.page({}, u"Configuración del Trazado de Variables"_s);
    scanGroupRow(page, workbench(), u"Velocidad de Bits del Trazado"_s, m_group)
        .enabled(canTrace());
    // The chip's own serial port needs no pin.
    portPinRow(page, 0, u"Puerto para el Trazado"_s, sistema(), m_pin, PinChoice::Optional);
    page.combo(1, u"Variable Inicial Para el Trazado"_s, m_variables, m_first).enabled(canTrace());
    page.combo(2, u"Variable Final para el Trazado"_s, m_variables, m_last).enabled(canTrace());
    if (!canTrace())
        page.label(4, u"Para trazar elija el modo de programación en línea 1, 3 o 5"_s);
    page.apply();
}

bool Trazadodialogo::store() {
    Sistema61 &cells = sistema();
    const int tracing = canTrace() ? m_group : noGroup;
    if (tracing == noGroup)
        m_first = m_last = QString();
    markOnlyGroup(cells, group::tracing, tracing, u"1"_s);
    cells.set(cell::tracePin, m_pin);
    cells.set(cell::firstTraced, m_first.isEmpty() ? m_last : m_first);
    cells.set(cell::lastTraced, m_last.isEmpty() ? m_first : m_last);
    Evaluatrazado(cells, workbench().prepared.trace);
    return true;
}
