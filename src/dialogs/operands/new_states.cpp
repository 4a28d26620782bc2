#include "dialogs/operands/new_states.h"

#include "dialogs/operands/configuration_change.h"
#include "dialogs/operands/declarations.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "tasks/sequences.h"
#include "workbench/workbench.h"

namespace {

/// A question that ends with the name of its sequence.
QString askAboutSequence(Workbench &workbench, int sequence, const QString &prompt,
                         const QString &proposal = {}) {
    const QString name = lower(nameOfSequence(workbench.open.sistema, sequence));
    return askFor(workbench, {.prompt = prompt + name, .proposal = proposal}).text;
}

void askTimeCounter(Workbench &workbench, int sequence, const QString &typedName) {
    Sistema61 &sistema = workbench.open.sistema;
    const QString typed = askAboutSequence(
        workbench, sequence, u"Digite el Nombre del Contador de Tiempo de la Secuencia "_s,
        u"Contiempo_"_s + typedName);
    const QString name = upper(typed) + u"_SEC"_s;
    // Linked sequences are proposed the same counter, and share it.
    if (typed.isEmpty() || findName(sistema, name))
        return;
    if (!Buscareemplazo(sistema, SymbolArea::Variables, {Longvariables::modifica({}, name)}))
        workbench.prompts.message({.text = noRoomForSymbol.toString()});
}

/// False: it ended with a name that is taken.
bool askStates(Workbench &workbench, int sequence, QString prompt) {
    Sistema61 &sistema = workbench.open.sistema;
    while (hasRoomForState(sistema, sequence)) {
        const QString typed = askAboutSequence(workbench, sequence, prompt);
        if (typed.isEmpty())
            break;
        const QString name = typedName(workbench, typed);
        if (name.isEmpty() || !isNewName(workbench, name + sequenceSuffix(sequence)))
            return false;
        appendState(sistema, sequence, name + sequenceSuffix(sequence));
        prompt = u"Digite el Nombre del Siguiente Estado de la Secuencia "_s;
    }
    return true;
}

} // namespace

std::optional<QString> Agregasecuencia(Workbench &workbench) {
    Sistema61 &sistema = workbench.open.sistema;
    const int sequence = sequencesIn(sistema);
    if (sequence == segment::sequenceCount) {
        workbench.prompts.message({.text = u"No se Puedene Agregar más Secuencias"_s});
        return {};
    }
    const QString suffix = sequenceSuffix(sequence);
    const QString typed = askFor(workbench, {.mode = InputMode::SEC,
                                             .prompt = u"Digite el Nombre de la Nueva Secuencia"_s,
                                             .argument = mid(suffix, 2)})
                              .text;
    if (typed.isEmpty() || !isNewName(workbench, upper(typed) + suffix))
        return {};
    appendSequence(sistema, upper(typed) + suffix);
    askTimeCounter(workbench, sequence, typed);
    if (!askStates(workbench, sequence, u"Digite el Nombre del Primer Estado de la Secuencia "_s))
        return {};
    return sequenceOperand(sistema, sequence);
}

void Agregaestados(Workbench &workbench, int sequence) {
    if (hasRoomForState(workbench.open.sistema, sequence))
        askStates(workbench, sequence, u"Digite el Nombre del Estado a Agregar a la Secuencia "_s);
    else
        workbench.prompts.message({.text = u"No se Puede Agregar Estados a Esta Secuencia"_s});
}

std::optional<QString> askNewState(Workbench &workbench, int sequence) {
    Sistema61 &sistema = workbench.open.sistema;
    const QString typed = askAboutSequence(workbench, sequence,
                                           u"Digite el Nombre del Nuevo Estado de la Secuencia "_s);
    const QString suffix = sequenceSuffix(sequence);
    const bool hasSuffix = upper(nameOfSequence(sistema, sequence)).endsWith(suffix);
    const QString bareName = typedName(workbench, typed);
    const QString name = bareName + (hasSuffix ? suffix : QString());
    if (bareName.isEmpty() || !isNewName(workbench, name))
        return {};
    if (appendState(sistema, sequence, name))
        return name;
    workbench.prompts.message(
        {.text = u"No se Pudo Agregar el Nuevo Estado, Pues No Hay Espacio"_s});
    return {};
}

void askStateRename(Workbench &workbench, const QString &state) {
    const InputAnswer answer =
        askFor(workbench, {.prompt = u"Digite el Nuevo Nombre del Estado"_s, .proposal = state});
    const QString name = typedName(workbench, renamedState(state, answer.text));
    if (name == state || !isNewName(workbench, name))
        return;
    renameState(workbench.open.programa, workbench.open.sistema, state, name);
    workbench.undo.rename(state, name);
}
