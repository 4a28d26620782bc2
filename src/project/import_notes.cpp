#include "project/import_notes.h"

#include "build/resources/whole_ports.h"
#include "model/program/editable_devices.h"
#include "model/program/name_uses.h"
#include "platform/prompts.h"
#include "platform/text.h"
#include "project/import_interrupts.h"
#include "project/import_order.h"
#include "project/import_sequences.h"
#include "project/kept_variables.h"
#include "project/relied_services.h"
#include "project/served_names.h"

#include <algorithm>

namespace {

/// Those that the program had before these rows came.
QList<BlockAt> blocksBeside(const QList<int> &brought, const Programa61 &programa) {
    QList<BlockAt> blocks;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        if (!std::ranges::binary_search(brought, row))
            blocks += {&programa, row, &programa};
    return blocks;
}

} // namespace

ImportNotes::ImportNotes(const NamedImport &named, const ProgramDocument &program,
                         const Sistema61 &before)
    : m_import(named.import),
      m_program(program),
      m_before(before),
      m_keptVariables(keepsVariables(program)),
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
}

void ImportNotes::addPortByte(const QString &operand) {
    if (!operand.startsWith(u'[') || m_systemNames.contains(operand))
        return;
    m_systemNames += operand;
    const QString change = changeOfPortByte(m_program.sistema, m_import.other.sistema, operand);
    if (!change.isEmpty())
        m_changedPortBytes += change;
}

QStringList ImportNotes::otherDevices() const {
    return namesOfOtherDevices(m_program.programa.Devices, m_import.other.programa.Devices,
                               m_wantedDevices);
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

QStringList ImportNotes::textsOnRestart(bool hasOwnBlocks) const {
    const bool keeps = keepsVariables(m_program);
    QStringList texts;
    if (m_hasBlocks && keeps != keepsVariables(m_import.other))
        texts += textOnRestart(keeps, u"en el Otro"_s, u"Importados"_s);
    if (hasOwnBlocks && keeps != m_keptVariables)
        texts += textOnRestart(keeps, u"Antes"_s, u"que ya Tenía"_s);
    return texts;
}

QStringList ImportNotes::texts(const QList<int> &brought) const {
    QStringList texts;
    const auto add = [&texts](const QString &text, const QStringList &names,
                              const QString &between) {
        texts += listedUnder(text, names, between);
    };
    const QString comma = u", "_s;
    const Sistema61 &sistema = m_program.sistema, &other = m_import.other.sistema;
    const QList<BlockAt> theirBlocks = blocksAtWork(m_program, m_program.programa, brought),
                         ownBlocks = blocksBeside(brought, m_program.programa);
    const QStringList theirs = operandsOf(theirBlocks), operands = operandsOf(ownBlocks);
    add(u"Estos Nombres Conservan los Bloques, el Pin, el Grupo, el Filtro, las Teclas, el Valor, "
        "el Inicio, la Escala, el Tiempo o la Longitud que Tienen en su Programa, y no los del "
        "Otro. Revise los Bloques que los Usan"_s,
        m_otherThings + namesOfOtherMeaning(theirs, sistema, other), comma);
    add(u"Estos Nombres Tienen Ahora el Valor, el Inicio, el Tiempo, el Grupo, el Filtro, las "
        "Teclas o la Escala del Otro Programa. Revise los Bloques que los Usan"_s,
        namesOfOtherMeaning(operands, sistema, m_before), comma);
    QStringList services = changedServices(theirBlocks, sistema, other)
                           + changedServices(ownBlocks, sistema, m_before);
    services.removeDuplicates();
    add(changedServicesTitle.toString(), services, u"\n"_s);
    add(heldInputsTitle.toString(),
        heldInputs(theirs, sistema, other) + heldInputs(operands, sistema, m_before), comma);
    add(changedPortBytesTitle.toString(),
        m_changedPortBytes + widenedPortBytes(operands, sistema, m_before), u"\n"_s);
    add(keptBeginnings, m_keptBeginnings, u"\n"_s);
    add(u"Estas Tareas Trabajan en Otro Orden que en el Otro Programa, y el Resultado Puede Ser "
        "Otro. Mueva sus Bloques"_s,
        tasksInOtherOrder(m_import, m_program, brought), u"\n"_s);
    add(u"Estas Tareas Tienen los Mismos Bloques, y Ambas Trabajan. Borre los que Sobren"_s,
        tasksTwice(m_import, m_program), u"\n"_s);
    add(u"A Estas Rutinas las Llama una Interrupción en el Otro Programa, y en el Suyo Nadie. "
        "Importe También EVENTOS, o Asígneles la Interrupción"_s,
        idleRoutines(), comma);
    return texts + textsOnRestart(m_program.programa.Cantidadmain() > brought.size());
}
