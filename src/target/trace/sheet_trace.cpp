#include "target/trace/sheet_trace.h"

#include "model/program/alambrado61.h"

#include <algorithm>

void SheetTrace::record(const Alambrado61 &alambrado, const Programa61 &programa) {
    constexpr int aboveWire = 160;
    Sides shown;
    for (const Alambrado61::Name &name : alambrado.names()) {
        if (sheet::rowAt(name.y) > alambrado.Maxpant())
            continue;
        QList<Entry> &side = name.x == sheet::inputNames ? shown.inputs : shown.outputs;
        side.append({name.text + programa.Main(Programa61::OperandType + name.operand, name.row),
                     name.y - aboveWire});
    }
    std::ranges::stable_sort(shown.inputs, {}, &Entry::y);
    std::ranges::stable_sort(shown.outputs, {}, &Entry::y);
    if (shown == m_operands)
        return;
    m_operands = shown;
    ++m_recordings;
    Borratrzvalores();
}
