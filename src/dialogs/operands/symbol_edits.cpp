#include "dialogs/operands/symbol_edits.h"

#include "dialogs/operands/declarations.h"
#include "model/configuration/adjustments.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/program/input_boxes.h"
#include "model/program/renaming.h"
#include "names/flags.h"
#include "names/listing.h"
#include "names/memory.h"
#include "platform/numbers.h"
#include "workbench/edited.h"
#include "workbench/name_meanings.h"
#include "workbench/parted_variables.h"
#include "workbench/program_edits.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

constexpr struct RenamedArea {
    SymbolArea area;
    QStringView prompt;
} renamedAreas[] = {
    {SymbolArea::Variables, u"Digite el Nuevo Nombre de la Variable"},
    {SymbolArea::Vectors, u"Digite el Nuevo Nombre del Vector"},
    {SymbolArea::Flash, u"Digite el Nuevo Nombre del Vector de Flash"},
    {SymbolArea::Routines, u"Digite el Nuevo Nombre de la Rutina"},
    {SymbolArea::Modules, u"Digite el Nuevo Nombre de la Función"},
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

/// Empty: the name stays.
QString askOtherName(Workbench &workbench, QStringView prompt, const QString &present) {
    const auto typed = workbench.prompts.input({.prompt = prompt.toString(), .proposal = present});
    const QString name = typedName(workbench, typed.value_or(QString()));
    return name == present ? QString() : name;
}

/// A variable may get the name of another: the two are then one, for good.
bool wantsOneVariable(Workbench &workbench, const QString &name) {
    return workbench.prompts.message({.text = u"Ya Hay Otra Variable %1. Desea que las Dos Sean "
                                              "una Sola ? No se Podrán Separar"_s.arg(name),
                                      .buttons = Prompts::Buttons::YesNo,
                                      .cautious = true})
           == Prompts::Answer::Yes;
}

/// Two variables that become one have the place of the first, and need the room of the longer one.
/// Answers the name that stands in their way.
QString mergeVariables(Sistema61 &sistema, const QString &name, const QString &other) {
    const auto entry = findSymbol(sistema, SymbolArea::Variables, name),
               otherEntry = findSymbol(sistema, SymbolArea::Variables, other);
    const int bytes = separateBytes(sistema, entry.value_or(-1)),
              otherBytes = separateBytes(sistema, otherEntry.value_or(-1));
    if (bytes != otherBytes)
        for (const QString &lowerByte : Longvariables::separadas(other, bytes).mid(1))
            if (findName(sistema, lowerByte))
                return lowerByte;
    if (!entry || !otherEntry)
        return {};
    if (flagBytes(sistema).contains(name) && flagBytes(sistema).contains(other))
        return other; // their flags would share the bits
    const Cell places[] = {symbolCell(SymbolArea::Variables, *entry),
                           symbolCell(SymbolArea::Variables, *otherEntry)};
    const int length =
        std::max({1, wholeNumber(sistema[places[0]]), wholeNumber(sistema[places[1]])});
    const bool isFirstShorter = (*entry < *otherEntry) == (bytes < otherBytes);
    if (bytes != otherBytes && (isFirstShorter || length > 1))
        return other;
    for (const Cell place : places)
        sistema.set(place, Longvariables::asigna(sistema[place], decimal(length)));
    return {};
}

void renameSymbol(Workbench &workbench, SymbolEntry symbol, const QString &present) {
    const QString name = askOtherName(workbench, renamedArea(symbol.area)->prompt, present);
    if (name.isEmpty())
        return;
    Sistema61 &sistema = workbench.open.sistema, merged = sistema;
    if (symbol.area == SymbolArea::Variables) {
        if (const QString taken = mergeVariables(merged, present, name); !taken.isEmpty())
            return tellRepeated(taken, workbench.prompts);
        if (findSymbol(sistema, SymbolArea::Variables, name) && !wantsOneVariable(workbench, name))
            return;
    }
    const NamePlace place{symbolCell(symbol.area, symbol.entry)};
    Sistema61 renamed = merged;
    setNameAt(renamed, place, name);
    if (!keepsNamesApart(workbench, sistema, renamed))
        return;
    sistema = merged;
    giveNewName(workbench, place, name);
    edited(workbench, Edit::Configuration);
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

void editConstant(Workbench &workbench, int entry) {
    Sistema61 renamed = workbench.open.sistema;
    const auto [present, stored] = symbolAt(renamed, SymbolArea::Constants, entry);
    const InputQuestion question = constantQuestion(
        InputMode::CTE, u"Digite el Nuevo Nombre de la Constante"_s, present, stored);
    const InputAnswer answer = askName(workbench, question);
    if (answer.text.isEmpty())
        return;
    setSymbol(renamed, SymbolArea::Constants, entry,
              {answer.text, storedConstant(question, answer)});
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
