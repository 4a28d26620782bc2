#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/remarks/task_blocks.h"
#include "build/resources/service_variables.h"
#include "model/configuration/name_marks.h"
#include "names/flags.h"

#include <QHash>

namespace {

using Writers = QHash<QString, ServiceVariable>; // by what they write

constexpr bool renews(const ServiceVariable &variable) {
    return variable.use == ServiceVariable::Use::Renews;
}

/// This byte of the variable is none of those that the service uses.
constexpr bool isBehind(const ServiceVariable &variable, int byte) {
    return variable.bytes != ServiceVariable::all && byte >= variable.bytes;
}

/// Fills in who writes what. Answers those who disturb each other.
QList<BuildRemark> findWriters(const Sistema61 &sistema, Writers &writers) {
    QList<BuildRemark> remarks;
    for (const ServiceVariable &variable : serviceVariables(sistema)) {
        if (variable.use == ServiceVariable::Use::Reads)
            continue;
        const ServiceVariable other = writers.value(variable.name, variable);
        if (other.service != variable.service && (renews(other) || renews(variable)))
            remarks += BuildRemark{
                u"En %3 Escriben %1 y %2, y Cada Uno Cambia lo que Deja el Otro. Déle a Uno de los "
                "Dos Otra Variable"_s.arg(other.service, variable.service, variable.name)};
        writers.insert(variable.name, variable);
        if (variable.bytes == 2)
            writers.insert(Longvariables::separadas(variable.name, 2).last(), variable);
    }
    return remarks;
}

/// Who counts in a byte changes all of its flags.
void addCounters(const ProgramSurvey &survey, Writers &writers) {
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int index = 0; index < block.operands.size(); ++index)
                if (const auto [name, first, isIndexed] = OperandPart::of(block.operands[index]);
                    sheet.runners != 0 && !runsOnce(sheet.segment) && first == 0
                    && survey.counts(block, index))
                    for (const QString &flag : flagsOf(survey.sistema, name))
                        if (!flag.isEmpty())
                            writers.insert(flag,
                                           {u"un Contador"_s, name, ServiceVariable::Use::Renews});
}

} // namespace

QList<BuildRemark> findOverwrittenPlace(const ProgramSurvey &survey) {
    Writers writers;
    QList<BuildRemark> remarks = findWriters(survey.sistema, writers);
    addCounters(survey, writers);
    QHash<QString, QString> byteOfFlag;
    for (const QString &byte : flagBytes(survey.sistema))
        for (const QString &flag : flagsOf(survey.sistema, byte))
            byteOfFlag.insert(flag, byte);

    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int index = 0; index < block.operands.size(); ++index) {
                const auto [name, first, isIndexed] = OperandPart::of(block.operands[index]);
                const QString byte = byteOfFlag.value(name, name);
                const auto writer = writers.constFind(writers.contains(byte) ? byte : name);
                if (writer == writers.cend() || sheet.runners == 0 || isBehind(*writer, first)
                    || OperandUse::of(survey.programa, block.row, index).isIndirect)
                    continue;
                // Who switches a flag off may have taken an order that came there.
                const bool isFlag = byte != name;
                const bool switches =
                    isFlag && block.operation != u"RS" && survey.writes(block, name);
                if (index != memoryOperand(survey.programa, block.row)
                    && !(renews(*writer) && (switches || survey.counts(block, index))))
                    continue;
                remarks += BuildRemark{
                    u"En %2 También Escribe %1, y Cambia lo que Este Dispositivo Guarda %3. Déle a "
                    "Uno de los Dos Otra Variable"_s.arg(
                        writer->service, byte, isFlag ? u"en su Bit "_s + name : u"Ahí"_s),
                    block.row};
            }
    return remarks;
}
