#include "dialogs/operands/menu_chooser.h"

#include "dialogs/operands/operand_menu.h"
#include "dialogs/operands/state_menus.h"
#include "model/program/instruction_codes.h"
#include "model/program/value_adjustment.h"
#include "workbench/workbench.h"

namespace {

constexpr struct {
    Tipoasigna kind;
    std::optional<QString> (*menu)(Workbench &);
} stateMenus[] = {{Tipoasigna::Secuencias, chooseSequence},
                  {Tipoasigna::Estados, chooseState},
                  {Tipoasigna::EstadosCompara, chooseComparedState}};

} // namespace

std::optional<OperandChooser::Choice> MenuChooser::choose(Kind kind, bool indexed) {
    for (const auto &[ofStates, menu] : stateMenus)
        if (kind == ofStates) {
            const std::optional<QString> operand = menu(m_workbench);
            return operand ? std::optional(Choice{*operand}) : std::nullopt;
        }

    const Programa61 &programa = m_workbench.open.programa;
    const Ubicacion61 &cursor = m_workbench.cursor;
    const QString instruction = programa.Main(Programa61::Instruction, cursor.Puntero);
    return Abreasignacion(
        m_workbench,
        {.kind = kind,
         .instruction = instruction,
         .device = Buscadevice(instruction, programa.Main(Programa61::Position, cursor.Puntero)),
         .operand = cursor.Indicevar,
         .column = cursor.Posicion,
         .mayBeIndexed = indexed,
         .row = cursor.Puntero});
}

std::optional<OperandChooser::Value> MenuChooser::value(int maximum, const Value &present) {
    return adjustValue(m_workbench.prompts, m_workbench.open.sistema, maximum, present);
}
