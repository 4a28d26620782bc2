#include "dialogs/operands/symbol_edits.h"

#include "dialogs/operands/declarations.h"
#include "model/configuration/adjustments.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/program/renaming.h"
#include "names/flags.h"
#include "names/listing.h"
#include "names/memory.h"
#include "platform/numbers.h"
#include "workbench/edited.h"
#include "workbench/name_meanings.h"
#include "workbench/parted_variables.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

constexpr struct RenamedArea {
    SymbolArea area;
    QStringView prompt;
    QString (*keepMark)(const QString &stored, const QString &name) = nullptr;
} renamedAreas[] = {
    {SymbolArea::Variables, u"Digite el Nuevo Nombre de la Variable", Longvariables::modifica},
    {SymbolArea::Vectors, u"Digite el Nuevo Nombre del Vector"},
    {SymbolArea::Flash, u"Digite el Nuevo Nombre del Vector de Flash"},
    {SymbolArea::Routines, u"Digite el Nuevo Nombre de la Rutina"},
    {SymbolArea::Modules, u"Digite el Nuevo Nombre de la Función", Propfunciones::modifica},
};

const RenamedArea *renamedArea(SymbolArea area) {
    const auto found = std::ranges::find(renamedAreas, area, &RenamedArea::area);
    return found == std::end(renamedAreas) ? nullptr : found;
}

/// `renamed` has the new name in its place already. Both names are given as operands have them.
void takeNewName(Workbench &workbench, const Sistema61 &renamed, const QString &from,
                 const QString &to) {
    Sistema61 &sistema = workbench.open.sistema;
    if (!keepsNamesApart(workbench, sistema, renamed))
        return;
    sistema = renamed;
    carryName(workbench.open.programa, sistema, workbench.undo, from, to);
    edited(workbench, Edit::Configuration);
}

/// A variable may get the name of another: the two are then one. Empty: the name stays.
QString askOtherName(Workbench &workbench, QStringView prompt, const QString &present) {
    const auto typed = workbench.prompts.input({.prompt = prompt.toString(), .proposal = present});
    const QString name = typedName(workbench, typed.value_or(QString()));
    return name == present ? QString() : name;
}

/// Two variables that become one need the room of the longer one. False: each has flags, which
/// would share their bits.
bool mergeVariables(Sistema61 &sistema, const QString &name, const QString &other) {
    const auto entry = findSymbol(sistema, SymbolArea::Variables, name),
               otherEntry = findSymbol(sistema, SymbolArea::Variables, other);
    if (!entry || !otherEntry)
        return true;
    if (flagBytes(sistema).contains(name) && flagBytes(sistema).contains(other))
        return false;
    const Cell places[] = {symbolCell(SymbolArea::Variables, *entry),
                           symbolCell(SymbolArea::Variables, *otherEntry)};
    const QString length = std::max(sistema[places[0]].left(1), sistema[places[1]].left(1));
    for (const Cell place : places)
        sistema.set(place, Longvariables::asigna(sistema[place], length));
    return true;
}

void renameSymbol(Workbench &workbench, SymbolEntry symbol, const QString &present) {
    const RenamedArea &kind = *renamedArea(symbol.area);
    const QString name = askOtherName(workbench, kind.prompt, present);
    if (name.isEmpty())
        return;
    Sistema61 renamed = workbench.open.sistema;
    if (symbol.area == SymbolArea::Variables && !mergeVariables(renamed, present, name))
        return tellRepeated(name, workbench.prompts);
    const Cell place = symbolCell(symbol.area, symbol.entry);
    renamed.set(place, kind.keepMark ? kind.keepMark(renamed[place], name) : name);
    takeNewName(workbench, renamed, present, name);
}

/// Operands have its name in square brackets, its cell has it without.
void renameBuffer(Workbench &workbench, Cell place) {
    Sistema61 renamed = workbench.open.sistema;
    const QString present = renamed[place];
    const QString name = Quitamarca(
        askOtherName(workbench, renamedArea(SymbolArea::Vectors)->prompt, present), u'[');
    if (name.isEmpty())
        return;
    renamed.set(place, name);
    takeNewName(workbench, renamed, bracketed(present), bracketed(name));
}

/// Name and value. A value that the box cannot show, such as an expression, stays as it is written
/// unless the user gives another.
void editConstant(Workbench &workbench, int entry) {
    Sistema61 renamed = workbench.open.sistema;
    const auto [present, stored] = symbolAt(renamed, SymbolArea::Constants, entry);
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
    setSymbol(renamed, SymbolArea::Constants, entry, {answer.text, value});
    takeNewName(workbench, renamed, u'(' + present + u')', u'(' + answer.text + u')');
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
        if (!mayPartVariables(workbench, before))
            return;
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
