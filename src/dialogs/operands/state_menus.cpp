#include "dialogs/operands/state_menus.h"

#include "dialogs/operands/configuration_change.h"
#include "dialogs/operands/new_states.h"
#include "names/sequences.h"
#include "tasks/sequences.h"
#include "tree/keys.h"
#include "workbench/grid_editing.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

namespace {

/// An item for each text, that hands it to `picked`.
QList<Prompts::Item> itemsPicking(const QStringList &texts, std::optional<QString> &picked) {
    QList<Prompts::Item> items;
    for (const QString &text : texts)
        items.append({text, [&picked, text] { picked = text; }});
    return items;
}

std::optional<QString> pickOneOf(Prompts &prompts, const QStringList &texts) {
    std::optional<QString> picked;
    if (!texts.isEmpty())
        prompts.menu(itemsPicking(texts, picked));
    return picked;
}

QStringList sequenceOperands(const Sistema61 &sistema) {
    QStringList operands;
    for (int sequence = 0; sequence < sequencesIn(sistema); ++sequence)
        operands += sequenceOperand(sistema, sequence);
    return operands;
}

void removePickedSequence(Workbench &workbench) {
    Sistema61 &sistema = workbench.open.sistema;
    const QStringList operands = sequenceOperands(sistema);
    const std::optional<QString> picked = pickOneOf(workbench.prompts, operands);
    if (!picked)
        return;
    const SequenceRemoval result = removeSequence(sistema, int(operands.indexOf(*picked)));
    if (result != SequenceRemoval::Removed)
        workbench.prompts.message(
            {.text = result == SequenceRemoval::HasStates
                         ? u"No Se Puede Borrar la Secuencia, Pues Contiene Estados"_s
                         : u"Sólamente se Puede Borrar la Última Secuencia"_s});
}

void removePickedState(Workbench &workbench, int listed) {
    const Sistema61 &sistema = workbench.open.sistema;
    const std::optional<QString> picked =
        pickOneOf(workbench.prompts, linkedStates(sistema, listed));
    for (int sequence = 0; picked && sequence < sequencesIn(sistema); ++sequence) {
        const QStringList states = Listaestados(sistema, sequence);
        const int state = int(states.indexOf(*picked));
        if (state < 0)
            continue;
        const int shown = workbench.open.programa.Tarea - segment::firstState(sequence);
        // The sheet in sight moves up with its state.
        if (deleteState(workbench, sequence, state) && shown > state && shown < states.size())
            Seleccionamenu(workbench, treeKey::state(sequence, shown - 1));
        return;
    }
}

Prompts::Item stateCallsItem(Workbench &workbench, int sequence) {
    const bool calls = callsStates(workbench.open.sistema, sequence);
    Prompts::Item item = changingItem(workbench, u"Llamdo a Estados"_s, [=, &workbench] {
        setCallsStates(workbench.open.sistema, sequence, !calls);
        workbench.prompts.message({.text = calls ? u"Deshabilitado el Llamado a Estados"_s
                                                 : u"Habilitado el Llamado a Estados"_s});
    });
    item.checked = calls;
    return item;
}

} // namespace

std::optional<QString> chooseSequence(Workbench &workbench) {
    const Sistema61 &sistema = workbench.open.sistema;
    const int count = sequencesIn(sistema);
    std::optional<QString> chosen;
    QList<Prompts::Item> items = itemsPicking(sequenceOperands(sistema), chosen);
    items += {{.text = u"-"_s, .shown = count > 0},
              changingItem(
                  workbench, u"Agregar Secuencia ..."_s,
                  [&] { chosen = Agregasecuencia(workbench); }, count < segment::sequenceCount),
              changingItem(
                  workbench, u"Quitar Secuencia ..."_s, [&] { removePickedSequence(workbench); },
                  count > 0)};
    if (const auto called =
            sequenceCalledIn(sistema, workbench.open.programa, workbench.cursor.Puntero))
        items += stateCallsItem(workbench, *called);
    workbench.prompts.menu(items);
    return chosen;
}

std::optional<QString> chooseState(Workbench &workbench) {
    const Sistema61 &sistema = workbench.open.sistema;
    if (sequencesIn(sistema) == 0)
        return {};
    const int sequence = sequenceAtCursor(workbench);
    const bool hasStates = !linkedStates(sistema, sequence).isEmpty();
    // Lines that were copied from another sequence still name that one, until they get a state of
    // the sheet's own.
    QStringList states = stateOperands(sistema, sequence);
    if (const QStringList own = stateOperands(sistema, currentSequence(workbench)); own != states)
        states += own;
    std::optional<QString> chosen;
    QList<Prompts::Item> items = itemsPicking(states, chosen);
    items += {{.text = u"-"_s, .shown = !items.isEmpty()},
              {u"Agregar Estado ..."_s, [&] { chosen = addState(workbench, sequence); }},
              {.text = u"Renombrar Estado ..."_s,
               .action = [&] { renamePickedState(workbench, sequence); },
               .enabled = hasStates},
              {.text = u"Quitar Estado ..."_s,
               .action = [&] { removePickedState(workbench, sequence); },
               .enabled = hasStates}};
    workbench.prompts.menu(items);
    return chosen;
}

std::optional<QString> chooseComparedState(Workbench &workbench) {
    return pickOneOf(workbench.prompts,
                     stateOperands(workbench.open.sistema, sequenceAtCursor(workbench)));
}

int currentSequence(const Workbench &workbench) {
    return sequenceOfKey(workbench.servicios.Menuactual)
        .value_or(sequenceNamedIn(workbench.open.sistema, workbench.open.programa,
                                  workbench.cursor.Puntero));
}

int sequenceAtCursor(const Workbench &workbench) {
    return sequenceNamedIn(workbench.open.sistema, workbench.open.programa,
                           workbench.cursor.Puntero, currentSequence(workbench));
}

std::optional<QString> addState(Workbench &workbench, int sequence) {
    std::optional<QString> state;
    changeConfiguration(workbench, [&] { state = askNewState(workbench, sequence); });
    return state;
}

void renameState(Workbench &workbench, const QString &state) {
    changeConfiguration(workbench, [&] { askStateRename(workbench, state); });
}

void renamePickedState(Workbench &workbench, int sequence) {
    if (const auto state =
            pickOneOf(workbench.prompts, linkedStates(workbench.open.sistema, sequence)))
        renameState(workbench, *state);
}
