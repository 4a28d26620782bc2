#include "tree/program_search.h"

#include "model/program/rows.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "tree/nodosarbol.h"

namespace {

bool rowHas(const Programa61 &programa, int row, SearchKind kind, const QString &text) {
    const auto inColumn = [&](int column) {
        return programa.Main(column, row).contains(text, Qt::CaseInsensitive);
    };
    if (kind == SearchKind::Device)
        return deviceOf(programa, row) == wholeNumber(text);
    if (kind == SearchKind::Comment)
        return inColumn(Programa61::RowComment);
    for (int operand = 0; operand < Programa61::operandCount; ++operand)
        if (inColumn(Programa61::OperandValue + operand))
            return true;
    return false;
}

} // namespace

int ProgramSearch::findRow(const Programa61 &programa, const Nodosarbol &tree, int from) const {
    for (int row = from; row <= programa.Cantidadmain(); ++row)
        if (rowHas(programa, row, kind, text)
            && !tree.keyOfSegment(segmentOfRow(programa, row)).isEmpty())
            return row;
    return 0;
}
