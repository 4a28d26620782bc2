#include "build/codegen/module_operands.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "model/configuration/name_marks.h"
#include "model/program/segments.h"
#include "platform/numbers.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

std::optional<int> moduleNamed(const Sistema61 &sistema, const QString &name) {
    for (int number = 0; number < segment::moduleCount; ++number)
        if (const QString entry = sistema[moduleName(number)];
            !entry.isEmpty() && Propfunciones::presenta(entry) == name)
            return number;
    return {};
}

struct ModuleCall {
    int module;
    QString name;
    QStringList arguments; ///< in the order of their places
    int inputs;            ///< so many of them; behind these stands the output, or nothing
};

std::optional<ModuleCall> moduleCalledBy(const ProgramSurvey &survey,
                                         const ProgramSurvey::Block &block) {
    if (block.operation != u"ME")
        return {};
    QStringList operands;
    for (int index = 0; index < block.operands.size(); ++index)
        if (const bool isEnabler =
                survey.programa.Main(Programa61::OperandType + index, block.row) == u"0BH";
            !isEnabler && !block.operands[index].isEmpty())
            operands += block.operands[index];
    for (int before = 0; before < operands.size(); ++before)
        if (const auto module = moduleNamed(survey.sistema, operands[before])) {
            const QString name = operands.takeAt(before);
            const int behind = int(operands.size()) - before; // a second input, and the output
            return ModuleCall{*module, name, operands, before + std::max(0, behind - 1)};
        }
    return {};
}

bool hasLoaded(const QStringList &operands, QChar place) {
    return std::ranges::any_of(operands, [place](const QString &operand) {
        return operand.startsWith(u"[[%1]]."_s.arg(place));
    });
}

} // namespace

QList<BuildRemark> findMisfitArgument(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const auto call = sheet.runners == 0 ? std::nullopt : moduleCalledBy(survey, block);
            if (!call)
                continue;
            const QString places = declaredPlaces(survey.sistema, segment::module(call->module));
            for (qsizetype argument = 0; argument < std::min(call->arguments.size(), places.size());
                 ++argument) {
                const QString &name = call->arguments[argument];
                const QChar place = places[argument];
                const NamedThing named = thingNamed(survey.prepared, name);
                if (named.thing != Thing::Variable)
                    continue;
                if (place == u'D' && named.room == 1)
                    remarks += BuildRemark{
                        u"El Módulo %1 Trabaja Ahí con un Entero, y %2 Tiene un Byte: También Usa "
                        "el que Sigue. Déle una Variable de Dos Bytes"_s.arg(call->name, name),
                        block.row};
                if (QStringView(u"AXH").contains(place) && named.room == 2)
                    remarks += BuildRemark{
                        u"El Módulo %1 Trabaja Ahí con un Byte, y %2 Tiene Dos: Solo Usa el Alto. "
                        "Déle una Variable de un Byte, y Cópiela"_s.arg(call->name, name),
                        block.row};
            }
        }
    return remarks;
}

QList<BuildRemark> findMissingArgument(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets) {
        QStringList before; // what the last block works with
        for (const auto &block : sheet.blocks) {
            const QStringList last = std::exchange(before, block.operands);
            const auto call = sheet.runners == 0 ? std::nullopt : moduleCalledBy(survey, block);
            if (!call)
                continue;
            const QString wanted = certainInputs(survey.sistema, segment::module(call->module));
            const bool takesOutput = call->arguments.size() > call->inputs;
            if (call->inputs >= wanted.size()
                || (!takesOutput && hasLoaded(last, wanted.back()))) // by the user himself
                continue;
            remarks += BuildRemark{
                u"Entradas del Módulo %1: %2, de Este Dispositivo: %3. Lo que Falta Puede Valer "
                "Cualquier Cosa. Elija un Dispositivo que se lo Dé"_s.arg(
                    call->name, decimal(int(wanted.size())), decimal(call->inputs)),
                block.row};
        }
    }
    return remarks;
}
