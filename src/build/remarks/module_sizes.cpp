#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "model/configuration/name_marks.h"
#include "model/program/segments.h"

namespace {

/// "DDN", where the module takes its inputs and leaves its output. Empty: no module has that name.
QString placesOf(const Sistema61 &sistema, const QString &module) {
    for (int number = 0; number < segment::moduleCount; ++number)
        if (const QString entry = sistema[moduleName(number)];
            !entry.isEmpty() && Propfunciones::presenta(entry) == module)
            return entry.section(u':', 0, 0);
    return {};
}

} // namespace

QList<BuildRemark> findMisfitArgument(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            if (block.operation != u"ME" || sheet.runners == 0)
                continue;
            QString module, places;
            for (const QString &operand : block.operands)
                if (places.isEmpty() && !operand.isEmpty()) {
                    module = operand;
                    places = placesOf(survey.sistema, operand);
                }
            qsizetype argument = 0;
            for (int index = 0; index < block.operands.size() && argument < places.size();
                 ++index) {
                const QString &name = block.operands[index];
                const bool isEnabler =
                    survey.programa.Main(Programa61::OperandType + index, block.row) == u"0BH";
                if (name == module || isEnabler)
                    continue;
                const QChar place = places[argument++];
                const NamedThing named = thingNamed(survey.prepared, name);
                if (named.thing != Thing::Variable)
                    continue;
                if (place == u'D' && named.room == 1)
                    remarks += BuildRemark{
                        u"El Módulo %1 Trabaja Ahí con un Entero, y %2 Tiene un Byte: También Usa "
                        "el que Sigue. Déle una Variable de Dos Bytes"_s.arg(module, name),
                        block.row};
                if (QStringView(u"AXH").contains(place) && named.room == 2)
                    remarks += BuildRemark{
                        u"El Módulo %1 Trabaja Ahí con un Byte, y %2 Tiene Dos: Solo Usa el Alto. "
                        "Déle una Variable de un Byte, y Cópiela"_s.arg(module, name),
                        block.row};
            }
        }
    return remarks;
}
