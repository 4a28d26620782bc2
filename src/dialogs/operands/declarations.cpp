#include "dialogs/operands/declarations.h"

#include "dialogs/operands/configuration_change.h"
#include "model/configuration/defaults.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "names/memory.h"
#include "platform/numbers.h"
#include "tasks/service_routines.h"
#include "workbench/edited.h"
#include "workbench/name_meanings.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

QStringView areaIsFull(SymbolArea area) {
    if (area == SymbolArea::Modules)
        return u"No se Puedene Agregar más Funcionales";
    return area == SymbolArea::Routines ? noRoomForRoutine : noRoomForSymbol;
}

bool hasRoomFor(Workbench &workbench, SymbolArea area, qsizetype entries) {
    const bool fits = freeEntries(workbench.open.sistema, area) >= entries;
    if (!fits)
        workbench.prompts.message({.text = areaIsFull(area).toString()});
    return fits;
}

/// All of them, or none.
bool declareSymbols(Workbench &workbench, SymbolArea area, const QList<Symbol> &symbols) {
    if (!hasRoomFor(workbench, area, symbols.size()))
        return false;
    Sistema61 extended = workbench.open.sistema;
    for (const Symbol &symbol : symbols)
        std::ignore = Buscareemplazo(extended, area, symbol);
    if (!keepsNamesApart(workbench, workbench.open.sistema, extended))
        return false;
    workbench.open.sistema = extended;
    edited(workbench, Edit::Configuration);
    return true;
}

/// `companion` makes the text below the name of the answer.
template<class Companion>
QString askAndDeclare(Workbench &workbench, SymbolArea area, const InputQuestion &question,
                      const Companion &companion) {
    if (!hasRoomFor(workbench, area, 1))
        return {};
    const InputAnswer answer = askName(workbench, question);
    if (answer.text.isEmpty()
        || !declareSymbols(workbench, area, {{answer.text, companion(answer)}}))
        return {};
    return answer.text;
}

/// The bytes of a variable that is to be separated get a name each, the highest first.
QList<Symbol> variableEntries(const QString &name, int lengthCode) {
    constexpr int separated = 8;
    const int bytes = lengthCode % separated;
    if (lengthCode < separated || bytes == 1)
        return {{Longvariables::asigna(name, decimal(bytes))}};
    QList<Symbol> entries;
    for (const QString &each : Longvariables::separadas(name, bytes))
        entries.append({Longvariables::asigna(each, u"1"_s)});
    return entries;
}

QString askVariable(Workbench &workbench, const QString &prompt) {
    if (!hasRoomFor(workbench, SymbolArea::Variables, 1))
        return {};
    const InputAnswer answer =
        askName(workbench, {.mode = InputMode::VAR, .prompt = prompt, .value = 1});
    if (answer.text.isEmpty())
        return {};
    const QList<Symbol> entries = variableEntries(answer.text, answer.value);
    const bool isTaken = std::any_of(entries.begin(), entries.end(), [&](const Symbol &entry) {
        return Repetidos(workbench.open.sistema, Longvariables::presenta(entry.name),
                         workbench.prompts);
    });
    return !isTaken && declareSymbols(workbench, SymbolArea::Variables, entries) ? answer.text
                                                                                 : QString();
}

void askRoutineOrModule(Workbench &workbench, const InputQuestion &question) {
    using enum SymbolArea;
    if (!hasRoomFor(workbench, question.mode == InputMode::FUN ? Modules : Routines, 1))
        return;
    const InputAnswer answer = askName(workbench, question);
    if (answer.text.isEmpty())
        return;
    Pordefecto(workbench.open.sistema, workbench.libraries);
    if (answer.argument == u"FUN")
        declareSymbols(workbench, Modules, {{Propfunciones::modifica({}, answer.text)}});
    else
        declareSymbols(workbench, Routines, {{answer.text}});
}

} // namespace

QString declareVariable(Workbench &workbench) {
    return askVariable(workbench, u"Digite el Nombre de la Nueva Variable"_s);
}

QString declareVariables(Workbench &workbench) {
    const QString first = declareVariable(workbench);
    QString last = first;
    while (!last.isEmpty() && freeEntries(workbench.open.sistema, SymbolArea::Variables) > 0)
        last = askVariable(workbench, u"Digite el Nombre de la Siguiente Variable"_s);
    return first;
}

QString declareVector(Workbench &workbench) {
    constexpr int usualLength = 4;
    return askAndDeclare(workbench, SymbolArea::Vectors,
                         {.mode = InputMode::VEC,
                          .prompt = u"Digite el Nombre del Nuevo Vector"_s,
                          .value = usualLength},
                         [](const InputAnswer &answer) { return decimal(answer.value); });
}

void declareFlashVector(Workbench &workbench) {
    constexpr int usualLength = 16;
    askAndDeclare(
        workbench, SymbolArea::Flash,
        {.mode = InputMode::FLS,
         .prompt = u"Digite el Nombre del Vector de Flash"_s,
         .value = usualLength},
        [](const InputAnswer &answer) { return flashVectorData(answer.value, answer.argument); });
}

void declareExternalAddress(Workbench &workbench) {
    askAndDeclare(workbench, SymbolArea::Flash,
                  {.mode = InputMode::XTN, .prompt = u"Digite el Nombre de la Dirección Externa"_s},
                  [](const InputAnswer &answer) { return externalAddressData(answer.value); });
}

void declareConstant(Workbench &workbench) {
    askAndDeclare(workbench, SymbolArea::Constants,
                  {.mode = InputMode::CTE, .prompt = u"Digite el Nombre de la Constante"_s},
                  [](const InputAnswer &answer) {
                      return answer.argument.isEmpty() ? decimal(answer.value) : answer.argument;
                  });
}

void declareDefinition(Workbench &workbench) {
    askAndDeclare(workbench, SymbolArea::Definitions,
                  {.mode = InputMode::DEF, .prompt = u"Digite el Nombre del Texto a Definir"_s},
                  [](const InputAnswer &answer) { return upper(answer.argument); });
}

void declareRoutine(Workbench &workbench) {
    askRoutineOrModule(workbench, {InputMode::RUT, u"Digite el Nombre de la Rutina"_s});
}

void declareModule(Workbench &workbench, const QString &prompt) {
    askRoutineOrModule(workbench, {InputMode::FUN, prompt});
}

InputAnswer askName(Workbench &workbench, const InputQuestion &question) {
    InputAnswer answer = askFor(workbench, question);
    answer.text = typedName(workbench, answer.text);
    if (answer.text != question.proposal && !isNewName(workbench, answer.text))
        answer.text.clear();
    return answer;
}

QString typedName(Workbench &workbench, const QString &typed) {
    const QString name = upper(trim(typed));
    return canBeName(name, workbench.prompts) ? name : QString();
}
