#include "dialogs/operands/flash_entry_fields.h"

#include "dialogs/operands/configuration_change.h"
#include "dialogs/operands/declarations.h"
#include "model/program/renaming.h"
#include "workbench/name_meanings.h"
#include "workbench/save_question.h"
#include "workbench/workbench.h"

void FlashEntryFields::clear() {
    listed.clear();
    name.clear();
    m_shownData.reset();
    show({});
}

void FlashEntryFields::keepForNewName() {
    listed.clear();
    m_shownData.reset();
}

bool FlashEntryFields::wouldOverwrite() const {
    return !m_awaitsData && m_shownData && data() != *m_shownData;
}

bool FlashEntryFields::isStored(const QString &entry) const {
    return Listamemoria(m_workbench.open.sistema, m_kind).contains(entry);
}

QString FlashEntryFields::askForName() {
    return upper(trim(m_workbench.prompts.input({m_questionForName}).value_or(QString())));
}

void FlashEntryFields::showListed() {
    const QString chosen = listed;
    const bool isTyped =
        m_shownData ? data() != *m_shownData : hasData() || (!name.isEmpty() && name != chosen);
    if (isTyped && wantsToKeepTyped(m_workbench.prompts, name) && !store()) {
        listed.clear();
        return;
    }
    name = listed = chosen;
    show(readFlashEntry(m_workbench.open.sistema, listed));
    m_shownData = data();
    m_awaitsData = false;
}

void FlashEntryFields::finishName() {
    const QString typed = upper(trim(name));
    if (typed == listed)
        return;
    if (!listed.isEmpty()) {
        if (!typed.isEmpty() && !isStored(typed) && isRenamed(typed))
            return;
        if (wouldOverwrite() && !isStored(typed))
            return keepForNewName();
        name = listed;
        if (wouldOverwrite()) {
            listed = typed;
            return showListed();
        }
        if (!store())
            return;
        name = typed;
    }
    if (isStored(typed) && !hasData()) {
        name = listed = typed;
        showListed();
    }
}

/// Asks whether the entry that is shown is to have another name, and gives it that.
bool FlashEntryFields::isRenamed(const QString &newName) {
    Sistema61 &sistema = m_workbench.open.sistema;
    const auto entry = findSymbol(sistema, SymbolArea::Flash, listed);
    const bool isMeant =
        entry
        && m_workbench.prompts.message(
               {.text = u"¿%1 es el Nuevo Nombre de %2? Si No lo es, se Agrega Aparte"_s.arg(
                            newName, listed)
                        + (wouldOverwrite()
                               ? u" con lo que Escribió, y %1 Queda como Estaba"_s.arg(listed)
                               : QString()),
                .buttons = Prompts::Buttons::YesNo})
               == Prompts::Answer::Yes;
    if (!isMeant)
        return false;
    const NamePlace place{symbolCell(SymbolArea::Flash, *entry)};
    Sistema61 renamed = sistema;
    setNameAt(renamed, place, newName);
    const bool isFree = typedName(m_workbench, newName) == newName
                        && isNewName(m_workbench, newName)
                        && keepsNamesApart(m_workbench, sistema, renamed);
    if (isFree) {
        renameAt(m_workbench.open.programa, sistema, m_workbench.undo, place, newName);
        listed = newName;
    }
    name = listed;
    return true;
}

void FlashEntryFields::add() {
    const bool isAsked = name.isEmpty() || !listed.isEmpty();
    if (isAsked) {
        if (wouldOverwrite() && !wantsToKeepTyped(m_workbench.prompts, name))
            keepForNewName();
        else if (!listed.isEmpty() && !store())
            return;
        name = askForName();
        finishName();
        if (name.isEmpty() || !listed.isEmpty())
            return;
    }
    const QString added = upper(trim(name));
    const bool lacksData = isAsked ? !hasData() : mayLackData();
    if (store() && lacksData) {
        listed = added;
        showListed();
        m_awaitsData = true;
    }
}

bool FlashEntryFields::store() {
    if (name.isEmpty() && hasData()) {
        name = askForName();
        if (name.isEmpty())
            return false;
    }
    if (!storeTyped())
        return false;
    clear();
    return true;
}

bool FlashEntryFields::storeTyped() {
    if (trim(name).isEmpty())
        return true;
    Sistema61 &sistema = m_workbench.open.sistema;
    const QString typed = typedName(m_workbench, name);
    // A name that something else has would take its place in the blocks, or overwrite its data.
    if (!isStored(typed) && !isNewName(m_workbench, typed))
        return false;
    const bool stored = storeFlashEntry(sistema, typed, data());
    if (!stored)
        m_workbench.prompts.message({.text = noRoomForSymbol.toString()});
    return stored;
}
