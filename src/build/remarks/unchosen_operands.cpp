#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/remarks/finders.h"
#include "build/resources/display.h"
#include "build/resources/display_plan.h"
#include "model/program/name_uses.h"

#include <QSet>

#include <algorithm>

namespace {

/// An edge keeps its memory there by itself.
bool writes(const Programa61 &programa, int row, int index) {
    const OperandUse use = OperandUse::of(programa, row, index);
    return use.writes || (use.kind == u'B' && index == memoryOperand(programa, row));
}

struct UnwrittenName {
    int row; ///< of the first block that reads it; 0: none does
    QString name;
    bool isCount = false; ///< a timer counts there
};

} // namespace

std::optional<BuildRemark> findUnchosenOperand(const BuildContext &context) {
    const Programa61 &programa = context.programa;
    const Sistema61 &sistema = context.sistema;
    const AliasTable &aliases = context.prepared.aliases;
    const ProgramFlow flow = flowOf(sistema, programa, aliases);

    // Of several blocks the first one is told.
    QList<UnwrittenName> read;
    for (const auto &[prefix, number] :
         {std::pair(cell::temporaryBitPrefix, u'A'), {cell::temporaryRegisterPrefix, u'0'}})
        read.append({0, u'[' + sistema[prefix] + number + u']'});
    read.removeIf([&](const UnwrittenName &one) {
        const QString place = Aliastoreal(aliases, one.name).text; // "1,FLAG0_"
        return isUsedInSettings(sistema, one.name)                 // by a service
               || (programa.Rutinas + programa.Devices).contains(place, Qt::CaseInsensitive);
    });
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(programa, segment))
            for (int index = 0; index < Programa61::operandCount; ++index) {
                const QString name =
                    OperandPart::of(programa.Main(Programa61::OperandValue + index, row)).name;
                const auto found = std::ranges::find(read, name, &UnwrittenName::name);
                if (found == read.end())
                    continue;
                if (writes(programa, row, index)) {
                    read.erase(found);
                    continue;
                }
                const bool isCount = index == memoryOperand(programa, row);
                if (flow[std::size_t(segment)] != 0
                    && (found->row == 0 || (isCount && !found->isCount)))
                    *found = {row, name, isCount};
            }
    const auto found = std::ranges::find_if(read, [](const auto &one) { return one.row > 0; });
    if (found == read.end())
        return {};
    const QString text =
        found->isCount ? u"Este Temporizador Puede Perder la Cuenta que Lleva en %1, Porque Otros "
                         "Dispositivos También lo Usan. Déle su Propia Variable"_s
                       : u"Este Dispositivo Lee %1, que Ninguno Escribe: para Él Siempre Vale 0. "
                         "Elija lo que Debe Leer"_s;
    return BuildRemark{text.arg(found->name), found->row};
}

std::optional<BuildRemark> findUnchosenField(const BuildContext &context) {
    const Sistema61 &sistema = context.sistema;
    const Programa61 &programa = context.programa;
    const QString label = u"PVIS"_s;
    if (!someGroupServes(sistema, group::display) || hasDataSheets(sistema)
        || (programa.Rutinas + programa.Devices).contains(label, Qt::CaseInsensitive))
        return {};

    QSet<int> formats = {0}; // the display begins with it
    QSet<QString> chosen;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString operand = programa.Main(Programa61::OperandValue + index, row);
            if (callsFormat(programa.Main(Programa61::Instruction, row), operand))
                formats += formatOfOperand(operand);
            else if (operand.startsWith(u'['))
                chosen += Aliastoreal(context.prepared.aliases, operand).text;
        }
    for (int format = 0; format < formatCount; ++format) {
        const int fields = formats.contains(format) && hasFormat(sistema, format)
                               ? layOutFormat(sistema, sistema[formatCell(format)]).fields
                               : 0;
        for (int field = 0; field < fields; ++field)
            if (!chosen.contains(label + decimal(field) + u'_'))
                return BuildRemark{
                    u"Ningún Dispositivo Dice qué Muestra el Campo %1 del Formato %2. Ponga una "
                    "PRESENTACION en [%3_%4], o Quite ese Campo. Cada Campo Tiene Hasta Cuatro "
                    "Cifras"_s.arg(decimal(field + 1), zeroPadded(format, 2),
                                   sistema[cell::formatPointerPrefix], decimal(field))};
    }
    return {};
}
