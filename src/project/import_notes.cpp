#include "project/import_notes.h"

#include "build/resources/converter_scale.h"
#include "build/resources/named_times.h"
#include "build/resources/whole_ports.h"
#include "model/configuration/supervision.h"
#include "model/program/editable_devices.h"
#include "model/program/name_uses.h"
#include "platform/prompts.h"
#include "platform/text.h"
#include "project/import_interrupts.h"
#include "project/import_sequences.h"
#include "project/served_pins.h"
#include "project/timer_registers.h"

#include <algorithm>

namespace {

QStringList namesOfOtherTimes(const Sistema61 &sistema, const Sistema61 &other) {
    QStringList names;
    for (const NamedTime &theirs : namedTimes(other))
        if (theirs.isOtherIn(sistema))
            names += theirs.name;
    return names;
}

bool isOperandOf(const TextTable &rows, const QString &name) {
    for (int row = 0; row < rows.rows(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (usesName(rows(Programa61::OperandValue + operand, row), name))
                return true;
    return false;
}

bool keepsVariables(const ProgramDocument &program) {
    return !StartChecks::parse(program.sistema[cell::integrityBytes]).text().isEmpty()
           || isUsedInBlocks(program.programa, u"[RUTINA_BACKUP]"_s);
}

} // namespace

ImportNotes::ImportNotes(const NamedImport &named, const ProgramDocument &program,
                         const Sistema61 &before)
    : m_import(named.import),
      m_program(program),
      m_before(before),
      m_otherThings(named.otherThings) {}

void ImportNotes::addBlocks(const TextTable &rows) {
    for (int row = 0; row < rows.rows(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const QString value = rows(Programa61::OperandValue + operand, row);
            if (value.startsWith(u"[["))
                m_wantedDevices += value + lineEnd;
            addPortByte(value);
        }

    m_hasBlocks |= rows.rows() > 0;
    const Sistema61 &sistema = m_program.sistema, &other = m_import.other.sistema;
    for (const QString &measure : measuresOfOtherScale(sistema, other))
        if (isOperandOf(rows, measure))
            m_otherThings += measure;
    for (const QString &pin : pinsServedOtherwise(sistema, other))
        if (isOperandOf(rows, pin))
            m_otherThings += pin;
    for (const QString &name :
         namesOfOtherTimes(sistema, other) + timerRegistersOfOtherMeaning(sistema, other))
        if (isOperandOf(rows, u'[' + name + u']'))
            m_otherThings += name;
}

void ImportNotes::addPortByte(const QString &operand) {
    if (!operand.startsWith(u'[') || m_systemNames.contains(operand))
        return;
    m_systemNames += operand;
    const QString change = changeOfPortByte(m_program.sistema, m_import.other.sistema, operand);
    if (!change.isEmpty())
        m_changedPortBytes += change;
}

void ImportNotes::addChangedClocks() {
    addChangedTimes(namesOfOtherTimes(m_program.sistema, m_before));
}

void ImportNotes::addChangedTimers() {
    addChangedTimes(timerRegistersOfOtherMeaning(m_program.sistema, m_before));
}

void ImportNotes::addChangedTimes(const QStringList &names) {
    m_changedTimes += readByOwnBlocks(names);
}

QStringList ImportNotes::readByOwnBlocks(const QStringList &names) const {
    QStringList read = names;
    read.removeIf([this](const QString &name) {
        return !isUsedInBlocks(m_program.programa, u'[' + name + u']');
    });
    return read;
}

QStringList ImportNotes::otherDevices() const {
    QStringList names =
        namesOfOtherDevices(m_program.programa.Devices, m_import.other.programa.Devices);
    names.removeIf(
        [this](const QString &name) { return findDevice(m_wantedDevices, name).isEmpty(); });
    return names;
}

/// An interrupt comes with the page of the interrupts.
QStringList ImportNotes::idleRoutines() const {
    const QStringList called = routinesWithoutInterrupt(m_program.sistema, m_import.other.sistema);
    QStringList idle;
    for (const ImportRow &row : m_import.rows) {
        if (row.mode == ImportMode::None)
            continue;
        if (row.kind == ImportRow::Kind::Configuration && row.first == row::interruptVectors)
            return {};
        const QString routine = bareName(row.name);
        if (row.kind == ImportRow::Kind::Routine && called.contains(routine)
            && !isUsedInBlocks(m_program.programa, routine))
            idle += routine;
    }
    return idle;
}

void ImportNotes::tell(Prompts &prompts) const {
    const auto tell = [&prompts](const QString &text, QStringList names, const QString &between) {
        names.removeDuplicates();
        if (!names.isEmpty())
            prompts.message({.text = text + u":\n"_s + names.join(between),
                             .icon = Prompts::Icon::Exclamation});
    };
    const QString comma = u", "_s;
    tell(u"Estos Nombres Conservan los Bloques, el Pin, el Grupo, el Filtro, el Valor, la Escala, "
         "el Tiempo o la Longitud que Tienen en su Programa, y no los del Otro. Revise los Bloques "
         "que los Usan"_s,
         m_otherThings, comma);
    tell(u"Estos Relojes o Pulsos Tienen Ahora el Tiempo del Otro Programa. Revise los Bloques "
         "que los Usan"_s,
         readByOwnBlocks(m_changedTimes), comma);
    tell(changedPortBytesTitle.toString(),
         m_changedPortBytes
             + widenedPortBytes(m_program.programa, m_program.sistema, m_before, m_systemNames),
         u"\n"_s);
    tell(keptBeginnings, m_keptBeginnings, u"\n"_s);
    tell(u"A Estas Rutinas las Llama una Interrupción en el Otro Programa, y en el Suyo Nadie. "
         "Importe También EVENTOS, o Asígneles la Interrupción"_s,
         idleRoutines(), comma);
    const bool keeps = keepsVariables(m_program);
    if (m_hasBlocks && keeps != keepsVariables(m_import.other))
        prompts.message(
            {.text = keeps ? u"Un Reinicio Conserva las Variables de su Programa, y en el Otro las "
                             "Borra. Revise los Bloques Importados: un Motor Podría Arrancar Solo"_s
                           : u"Un Reinicio Borra las Variables de su Programa, y en el Otro las "
                             "Conserva. Revise los Bloques Importados, o Use los Bytes de "
                             "Integridad"_s,
             .icon = Prompts::Icon::Exclamation});
}
