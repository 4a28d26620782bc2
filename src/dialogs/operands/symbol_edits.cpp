#include "dialogs/operands/symbol_edits.h"

#include "dialogs/operands/declarations.h"
#include "model/configuration/adjustments.h"
#include "model/configuration/name_marks.h"
#include "model/program/renaming.h"
#include "names/listing.h"
#include "names/memory.h"
#include "platform/numbers.h"
#include "workbench/edited.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

constexpr struct RenamedArea {
    SymbolArea area;
    Named named;
    QStringView prompt;
    QString (*keepMark)(const QString &stored, const QString &name) = nullptr;
} renamedAreas[] = {
    {SymbolArea::Variables, Named::Variable, u"Digite el Nuevo Nombre de la Variable",
     Longvariables::modifica},
    {SymbolArea::Vectors, Named::Vector, u"Digite el Nuevo Nombre del Vector"},
    {SymbolArea::Flash, Named::Vector, u"Digite el Nuevo Nombre del Vector de Flash"},
    {SymbolArea::Routines, Named::Routine, u"Digite el Nuevo Nombre de la Rutina"},
    {SymbolArea::Modules, Named::Routine, u"Digite el Nuevo Nombre de la Función",
     Propfunciones::modifica},
};

const RenamedArea *renamedArea(SymbolArea area) {
    const auto found = std::ranges::find(renamedAreas, area, &RenamedArea::area);
    return found == std::end(renamedAreas) ? nullptr : found;
}

void takeNewName(Workbench &workbench, Named named, const QString &from, const QString &to) {
    carryName(workbench.open.programa, workbench.open.sistema, workbench.undo, named, from, to);
    edited(workbench, Edit::Configuration);
}

/// It may be one in use: the two are then one. Empty: the name stays.
QString askOtherName(Workbench &workbench, QStringView prompt, const QString &present) {
    const auto typed = workbench.prompts.input({.prompt = prompt.toString(), .proposal = present});
    const QString name = typedName(workbench, typed.value_or(QString()));
    return name == present ? QString() : name;
}

void renameSymbol(Workbench &workbench, SymbolEntry symbol, const QString &present) {
    Sistema61 &sistema = workbench.open.sistema;
    const RenamedArea &kind = *renamedArea(symbol.area);
    const QString name = askOtherName(workbench, kind.prompt, present);
    if (name.isEmpty())
        return;
    const Cell place = symbolCell(symbol.area, symbol.entry);
    sistema.set(place, kind.keepMark ? kind.keepMark(sistema[place], name) : name);
    takeNewName(workbench, kind.named, present, name);
}

/// Operands have its name in square brackets, its cell has it without.
void renameBuffer(Workbench &workbench, Cell place) {
    const QString present = workbench.open.sistema[place];
    const QString name = Quitamarca(
        askOtherName(workbench, renamedArea(SymbolArea::Vectors)->prompt, present), u'[');
    if (name.isEmpty())
        return;
    workbench.open.sistema.set(place, name);
    takeNewName(workbench, Named::Vector, bracketed(present), bracketed(name));
}

/// Name and value. A value that the box cannot show, such as an expression, stays as it is written
/// unless the user gives another.
void editConstant(Workbench &workbench, int entry) {
    Sistema61 &sistema = workbench.open.sistema;
    const auto [present, stored] = symbolAt(sistema, SymbolArea::Constants, entry);
    const qsizetype timeMark = stored.indexOf(u"....");
    const InputQuestion question{.mode = InputMode::CTE,
                                 .prompt = u"Digite el Nuevo Nombre de la Constante"_s,
                                 .proposal = present,
                                 .value = qint16(wholeNumber(stored)),
                                 .argument = timeMark < 0 ? QString() : stored};
    const InputAnswer answer = askName(workbench, question);
    if (answer.text.isEmpty())
        return;
    QString value = answer.argument;
    if (value.isEmpty())
        value = timeMark < 0 && !stored.isEmpty() && answer.value == question.value
                    ? stored
                    : decimal(answer.value);
    setSymbol(sistema, SymbolArea::Constants, entry, {answer.text, value});
    takeNewName(workbench, Named::Constant, u'(' + present + u')', u'(' + answer.text + u')');
}

} // namespace

std::optional<SymbolEntry> entryOf(const Sistema61 &sistema, const PickedName &name) {
    const auto searched = [&](SymbolArea area) -> std::optional<SymbolEntry> {
        if (const auto entry = findSymbol(sistema, area, name.text))
            return SymbolEntry{area, *entry};
        return {};
    };
    switch (name.key) {
        using enum Clavemenu;
    case VAR:
        return SymbolEntry{SymbolArea::Variables, name.index};
    case CTE:
        return SymbolEntry{SymbolArea::Constants, name.index};
    case DEF:
        return SymbolEntry{SymbolArea::Definitions, name.index};
    case VEC:
        if (const int entry = name.index - int(systemVectors(sistema).size()); entry >= 0)
            return SymbolEntry{SymbolArea::Vectors, entry};
        return {};
    case FLS:
        return searched(SymbolArea::Flash);
    case RUT:
    case FUN:
        if (const auto routine = searched(SymbolArea::Routines))
            return routine;
        return searched(SymbolArea::Modules);
    default:
        return {};
    }
}

std::function<void()> removal(Workbench &workbench, const PickedName &name) {
    const auto symbol = entryOf(workbench.open.sistema, name);
    if (!symbol)
        return {};
    return [&workbench, symbol] {
        const Sistema61 before = workbench.open.sistema;
        removeSymbol(workbench.open.sistema, symbol->area, symbol->entry);
        Controlajustes::followNames(workbench.open.sistema, before);
        edited(workbench, Edit::Configuration);
    };
}

std::function<void()> renaming(Workbench &workbench, const PickedName &name) {
    const auto symbol = entryOf(workbench.open.sistema, name);
    if (symbol && symbol->area == SymbolArea::Constants)
        return [&workbench, symbol] { editConstant(workbench, symbol->entry); };
    if (symbol && renamedArea(symbol->area))
        return [&workbench, symbol, name] { renameSymbol(workbench, *symbol, name.text); };
    if (!symbol && name.key == Clavemenu::VEC)
        if (const auto buffer = systemVectors(workbench.open.sistema).at(name.index).name)
            return [&workbench, buffer] { renameBuffer(workbench, *buffer); };
    return {};
}
