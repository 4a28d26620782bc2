#include "dialogs/operands/traceable_names.h"

#include "build/codegen/configuration_checks.h"
#include "build/resources/trace_map.h"
#include "workbench/commands.h"
#include "workbench/workbench.h"

namespace {

bool compileForTraceMap(Workbench &workbench) {
    workbench.open.programa.marks.Compilable = true;
    // The map is whole when only a variable is missing: that is what the list is asked for.
    if (Compilar(workbench) || workbench.compila.result().text.endsWith(noTracedVariable))
        return true;
    workbench.prompts.message(
        {.text = workbench.servicios.Mensaje(), .icon = Prompts::Icon::Exclamation});
    return false;
}

} // namespace

std::optional<QStringList> Listatrazables(Workbench &workbench) {
    TraceMap &trace = workbench.prepared.trace;
    const bool isWhole = !trace.text.isEmpty() && workbench.compila.result().succeeded;
    if (!isWhole && !compileForTraceMap(workbench))
        return {};
    QStringList names;
    for (const TracedVariable &variable : tracedVariables(trace))
        names += variable.name;
    if (!names.isEmpty())
        return names;

    workbench.prompts.message({.text = u"No hay Variables Trazables en esta Aplicación"_s});
    Evaluatrazado(workbench.open.sistema, trace);
    trace.text.clear();
    return {};
}
