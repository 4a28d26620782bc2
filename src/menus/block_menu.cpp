#include "menus/block_menu.h"

#include "dialogs/operands/operand_menu.h"
#include "dialogs/operands/state_menus.h"
#include "dialogs/program/propiedaddialogo.h"
#include "documents/document.h"
#include "drawing/sheet_commands.h"
#include "menus/assistants_menu.h"
#include "menus/tutorial_item.h"
#include "model/program/asignacion61.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "tasks/sequences.h"
#include "tree/explorer_state.h"
#include "workbench/jumps.h"
#include "workbench/search.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

/// Answers with a name that the user has just given.
class GivenName : public OperandChooser {
public:
    explicit GivenName(const QString &name) : m_name(name) {}
    std::optional<Choice> choose(Kind, bool) override { return Choice{m_name}; }
    std::optional<Value> value(int, const Value &) override { return {}; }

private:
    QString m_name;
};

/// The menu is its groups of items, in the order of items(). An item's action runs while this
/// lives.
class BlockMenu {
public:
    using Items = QList<Prompts::Item>;

    BlockMenu(Workbench &workbench, Pointed pointed, const std::function<void()> &editComment)
        : m_workbench(workbench),
          m_programa(workbench.open.programa),
          m_editComment(editComment),
          m_row(workbench.cursor.Puntero),
          m_operand(workbench.cursor.Indicevar),
          m_onName(pointed == Pointed::Name),
          m_onBlock(pointed == Pointed::Block) {}

    Items items() {
        Items all;
        for (const Items &group : {jumps(), options(), additions(), edits(), searches(), windows()})
            all += group + Items{{u"-"_s}};
        all.removeLast();
        return all;
    }

private:
    Items jumps() {
        if (m_onBlock)
            m_workbench.cursor.Tipovariable = namingOperand();
        return {
            {.text = u"Abrir Destino"_s,
             .action = [this] { Saltaventana(m_workbench, Jump::Go); },
             .shown = (m_onName || m_onBlock) && Saltaventana(m_workbench, Jump::Find)},
        };
    }

    Items options() {
        return {
            {.text = u"Propiedades ..."_s,
             .action = [this] { emit m_workbench.servicios.openDialog(u"PROPIEDAD"_s); },
             .shown = m_onName || m_onBlock,
             .enabled = Propiedaddialogo::hasProperties(m_programa, m_row)},
            {.text = u"Cambiar Propiedades"_s,
             .action = change([this] {
                 setNegated(m_programa, m_row, m_operand, !isNegated(m_programa, m_row, m_operand));
             }),
             .shown = m_onName && maySwitchNegated(m_programa, m_row, m_operand)},
            {.text = u"Cambiar Indirecto"_s,
             .action = change([this] {
                 setIndirect(m_programa, m_row, m_operand,
                             !isIndirect(m_programa, m_row, m_operand));
             }),
             .shown = m_onName && maySwitchIndirect(m_programa, m_row, m_operand)},
            {.text = u"Reloj"_s,
             .shown = (m_onName || m_onBlock) && hasClock(m_programa, m_row),
             .enabled = !hasClockOfConstant(m_workbench.open.sistema, m_programa, m_row),
             .items = clocks()},
            {.text = u"Editar Formato ..."_s,
             .action = [this] { emit m_workbench.servicios.openDialog(u"FORMATOS"_s); },
             .shown = m_onName && m_workbench.cursor.Tipovariable.endsWith(u"OQ")},
        };
    }

    Items additions() {
        const bool hasSequence = sequencesIn(m_workbench.open.sistema) > 0;
        return {
            {.text = u"Agregar ..."_s, .action = [this] { addToProgram(m_workbench); }},
            {.text = u"Agregar Estado ..."_s,
             .action = [this] { addStateHere(); },
             .shown = hasSequence},
            {.text = u"Renombrar Estado ..."_s,
             .action = [this] { renamePickedState(m_workbench, currentSequence(m_workbench)); },
             .shown = hasSequence},
        };
    }

    Items edits() {
        return {
            {.text = u"Comentario ..."_s, .action = m_editComment, .shown = m_onBlock},
            {.text =
                 areLinesSwitchedOff(m_workbench) ? u"Activar Bloques"_s : u"Desactivar Bloques"_s,
             .action = [this] { Bloqueagrupos(m_workbench); },
             .shown = m_onBlock || hasSelectedRows(m_workbench)},
            {.text = u"Borrar Dispositivo"_s,
             .action = [this] { deleteBlock(m_workbench); },
             .shown = m_onBlock},
        };
    }

    Items searches() {
        const QString name = m_programa.Main(Programa61::OperandValue + m_operand, m_row);
        const int device = deviceOf(m_programa, m_row);
        return {
            {.text = u"Buscar"_s,
             .action = [=, this] { Buscar(m_workbench, SearchKind::Text, name); },
             .shown = m_onName},
            {.text = u"Buscar Dispositivo"_s,
             .action = [=, this] { searchDevice(m_workbench, device); },
             .shown = m_onBlock && canSearchDevice(device)},
        };
    }

    Items windows() {
        return {
            assistantsMenu(m_workbench),
            dialogItem(m_workbench, u"Configurar Trazador ..."_s, u"TRAZADO"_s),
            {.text = u"Documentación de la Ventana ..."_s,
             .action = [this] { showDocument(m_workbench, documentType::comments); }},
            {.text = u"Documentación de Componentes ..."_s,
             .action = [this] { showDocument(m_workbench, documentType::components); }},
            {.text = u"Ver Explorador ..."_s,
             .action = [this] { emit m_workbench.servicios.showTool(Tool::Explorer); },
             .shown = m_workbench.explorer->dismissed},
            tutorialItem(m_workbench.servicios),
        };
    }

    // --- Their parts

    /// The new state becomes the operand only where the user has pointed at a block's state.
    void addStateHere() {
        constexpr QStringView stateChanges[] = {u"CE", u"CC", u"PE"};
        const QString operation = left(m_programa.Main(Programa61::Instruction, m_row), 2);
        const bool onState = m_onName && std::ranges::count(stateChanges, operation) > 0
                             && m_workbench.cursor.Tipovariable.endsWith(u"MQ");
        const std::optional<QString> state = addState(
            m_workbench, onState ? sequenceAtCursor(m_workbench) : currentSequence(m_workbench));
        if (!state || !onState)
            return;
        GivenName chooser(*state);
        changeSheet(m_workbench, Edit::Blocks, [&] {
            Asigna(m_programa, m_workbench.open.sistema, m_workbench.cursor, chooser,
                   m_workbench.prompts);
        });
    }

    Items clocks() {
        Items named;
        for (int clock = 1; clock <= clockCount; ++clock)
            if (const QString name = Nombrereloj(m_workbench.open.sistema, clock); !name.isEmpty())
                named.append(
                    {.text = name,
                     .action = change([=, this] { setClock(m_programa, m_row, clock); }),
                     .checked = clock == clockOf(m_workbench.open.sistema, m_programa, m_row)});
        return named;
    }

    /// The operand that a block leads to, with its type code: the device that it calls, or else its
    /// last system item, which is a state where the one before names the sequence.
    QString namingOperand() const {
        QString found;
        for (int i = 0; i < Programa61::operandCount; ++i) {
            const QString type = m_programa.Main(Programa61::OperandType + i, m_row);
            const QChar kind = type.size() > 1 ? plainKind(type[1]) : QChar();
            if (kind == u'M' || kind == u'X')
                found = m_programa.Main(Programa61::OperandValue + i, m_row) + type;
            if (kind == u'X')
                break;
        }
        return found;
    }

    std::function<void()> change(const std::function<void()> &step) {
        return [=, this] { changeSheet(m_workbench, Edit::Blocks, step); };
    }

    Workbench &m_workbench;
    Programa61 &m_programa;
    const std::function<void()> &m_editComment;
    const int m_row, m_operand;
    const bool m_onName, m_onBlock;
};

} // namespace

void Activar_Tipopropiedad(Workbench &workbench, Pointed pointed,
                           const std::function<void()> &editComment) {
    BlockMenu menu(workbench, pointed, editComment);
    workbench.prompts.menu(menu.items());
}
