#include "dialogs/program/propiedaddialogo.h"

#include "workbench/workbench.h"

namespace {

QStringList cellsOfBlock(const Programa61 &programa, int row) {
    QStringList cells;
    for (int column = 0; column < Programa61::BlockComment; ++column)
        cells.append(programa.Main(column, row));
    return cells;
}

} // namespace

bool Propiedaddialogo::hasProperties(const Programa61 &programa, int row) {
    return hasClock(programa, row) || !negationBoxes(programa, row).isEmpty()
           || !indirectionBoxes(programa, row).isEmpty();
}

bool Propiedaddialogo::load() {
    const Programa61 &programa = workbench().open.programa;
    Orden = workbench().cursor.Puntero;
    m_block = cellsOfBlock(programa, Orden);
    for (const PinBox &box : negationBoxes(programa, Orden))
        m_negations.append({box, isNegated(programa, Orden, box.operand)});
    for (const PinBox &box : indirectionBoxes(programa, Orden))
        m_indirections.append({box, isIndirect(programa, Orden, box.operand)});
    m_clock = clockOf(sistema(), programa, Orden);
    return hasProperties(programa, Orden);
}

void Propiedaddialogo::describe(Dialogo61 &dialogo) {
    DialogPage &page = dialogo.page(u"Propiedades del Dispositivo"_s);
    describeOptions(page, m_negations);
    if (hasClock(workbench().open.programa, Orden))
        describeClocks(page);
    describeOptions(page, m_indirections);
}

void Propiedaddialogo::describeOptions(DialogPage &page, QList<Option> &options) {
    page.frame();
    for (auto &[box, ticked] : options) {
        const bool hasNeighbour = !page.frames.back().controls.empty();
        Control &check = page.check(box.index, box.caption.toString(), ticked);
        if (box.isOutput && hasNeighbour)
            check.beside();
    }
}

void Propiedaddialogo::describeClocks(DialogPage &page) {
    page.frame();
    const bool isFree = !hasClockOfConstant(sistema(), workbench().open.programa, Orden);
    int shown = 0;
    for (int clock = 1; clock <= clockCount; ++clock)
        if (const QString name = Nombrereloj(sistema(), clock); !name.isEmpty()) {
            Control &option = page.option(clock - 1, name, m_clock, clock).enabled(isFree);
            if (shown++ % 2 == 1)
                option.beside();
        }
}

bool Propiedaddialogo::store() {
    Programa61 &programa = workbench().open.programa;
    // The menus stay in reach while a dialog is open: an undo may have put another block here.
    if (cellsOfBlock(programa, Orden) != m_block) {
        tell(u"El dispositivo cambió mientras se editaban sus propiedades"_s);
        return true;
    }
    const ProgramSnapshot before(programa, workbench().servicios.Menuactual);
    Asignapropiedades(programa);
    if (cellsOfBlock(programa, Orden) != m_block)
        workbench().undo.push(before);
    return true;
}

void Propiedaddialogo::Asignapropiedades(Programa61 &programa) const {
    for (const auto &[box, ticked] : m_negations)
        setNegated(programa, Orden, box.operand, ticked);
    if (m_clock != clockOf(sistema(), programa, Orden))
        setClock(programa, Orden, m_clock);
    for (const auto &[box, ticked] : m_indirections)
        if (ticked != isIndirect(programa, Orden, box.operand))
            setIndirect(programa, Orden, box.operand, ticked);
}
