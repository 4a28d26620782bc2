#include "model/program/structure_check.h"

#include "model/program/rows.h"
#include "model/program/state_owner.h"
#include "model/program/wires.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>

namespace {

constexpr int firstOperand = Programa61::OperandValue;
constexpr int secondOperand = firstOperand + 1;
constexpr int thirdOperand = firstOperand + 2;

constexpr QStringView conditionInSelector = u"NO SE DEBE ANIDAR UN CONDICIONAL EN UN SELECTOR";
constexpr QStringView selectorInSelector = u"NO SE DEBE ANIDAR UN SELECTOR EN OTRO";
constexpr QStringView itemNotSelectable =
    u"NO SE DEBE AGRUPAR DISPOSITIVOS DE ESTE TIPO EN UN SELECTOR";
constexpr QStringView itemsDiffer =
    u"NO SE DEBE AGRUPAR DISPOSITIVOS DE DIFERENTE TIPO EN UN SELECTOR";

/// The devices that a selector can choose between. One of their first two operands is the item
/// number; what stands in the other is the user's.
struct ItemType {
    enum Numbered { First, Second, TheLabelled };
    QStringView instructions; ///< four letters each
    QStringView firstValue;   ///< in place of an item number that does not belong there
    QStringView secondValue;
    Numbered numbered;
};
constexpr ItemType itemTypes[] = {
    {u"LLBM VSBO", u"[VERDADERO]", u"[VACIO]", ItemType::First},
    {u"CEMM CCMM", u"", u"[VACIO]", ItemType::First}, // the first is the state's sequence
    {u"VSFO VSWO MVFM MVWM", u"[[ DATO ]]", u"[VACIO]", ItemType::TheLabelled},
    {u"MKKF MKDW", u"[VALOR_CERO]", u"[[ DATO ]]", ItemType::Second},
    {u"MVFF MVWW MVFW", u"[[ DATO ]]", u"[[ DATO ]]", ItemType::TheLabelled},
    {u"MVMF MVMW", u"[VACIO]", u"[[ DATO ]]", ItemType::TheLabelled},
};

const ItemType *itemTypeOf(const QString &instruction) {
    constexpr qsizetype typeLength = 4;
    const auto type = std::ranges::find_if(itemTypes, [&](const ItemType &candidate) {
        return instruction.size() >= typeLength
               && candidate.instructions.contains(left(instruction, typeLength));
    });
    return type == std::end(itemTypes) ? nullptr : type;
}

/// Walks the rows of one segment that carry structure.
class StructureWalk {
public:
    StructureWalk(Programa61 &programa, const Sistema61 &sistema, int firstOpen)
        : m_programa(programa), m_sistema(sistema), m_firstOpen(firstOpen) {}

    /// Labels a row. Answers why it may not stand here, or nothing.
    QStringView visit(int row) {
        switch (structureOf(m_programa, row)) {
        case Structure::Condition:
            return openCondition(row);
        case Structure::Selector:
            return openSelector(row);
        case Structure::Alternative:
            return alternative(row);
        case Structure::End:
            return close(row);
        case Structure::None:
            return m_inSelector ? item(row) : QStringView();
        case Structure::Within:
            break;
        }
        return {};
    }

private:
    QStringView openCondition(int row) {
        if (m_inSelector)
            return conditionInSelector;
        open(row, u"IF  "_s);
        return {};
    }

    QStringView openSelector(int row) {
        if (m_inSelector)
            return selectorInSelector;
        open(row, u"SC  "_s);
        m_inSelector = true;
        m_itemInstruction.clear();
        return {};
    }

    QStringView alternative(int row) {
        if (m_inSelector)
            return conditionInSelector;
        m_programa.Main(secondOperand, row,
                        m_depth == 0 ? u"ES  ---"_s : u"ES  "_s + numbers(m_depth - 1));
        return {};
    }

    QStringView close(int row) {
        if (m_depth == 0) {
            m_programa.Main(secondOperand, row, u"SOBRA"_s);
        } else {
            --m_depth;
            m_programa.Main(secondOperand, row,
                            (m_inSelector ? u"EC  "_s : u"EI  "_s) + numbers(m_depth));
        }
        m_inSelector = false;
        return {};
    }

    void open(int row, const QString &prefix) {
        if (m_depth == 0) {
            ++m_group;
            m_counts.clear();
        }
        if (m_depth == m_counts.size())
            m_counts.append(0);
        else
            ++m_counts[m_depth];
        // The label takes the place behind the block's conditions.
        const bool secondIsTaken = m_programa.Main(Programa61::Instruction, row).startsWith(u'L')
                                   || m_programa.Main(Programa61::OperandType, row) == u"0BH";
        m_programa.Main(secondIsTaken ? thirdOperand : secondOperand, row,
                        prefix + numbers(m_depth));
        ++m_depth;
    }

    /// What the rows of one block have in common: group, depth, count at that depth.
    QString numbers(int depth) const {
        return decimal(m_group) + decimal(depth) + decimal(m_counts[depth]);
    }

    QStringView item(int row) {
        const QString instruction = m_programa.Main(Programa61::Instruction, row);
        if (m_itemInstruction.isEmpty()) {
            m_itemType = itemTypeOf(instruction);
            if (!m_itemType)
                return itemNotSelectable;
            m_itemInstruction = instruction;
            m_items = 0;
            m_numberedColumn = 0;
            if (isClosed(row))
                firstItem(row);
            return {};
        }
        if (instruction != m_itemInstruction)
            return itemsDiffer;
        ++m_items;
        if (isClosed(row))
            numberItem(row);
        return {};
    }

    /// While an end is missing, nobody knows which blocks a selector is to have. A number would
    /// take the place of what the user has chosen for the others.
    bool isClosed(int itemRow) const { return itemRow < m_firstOpen; }

    /// The first item has no number: it is what the others are counted from.
    void firstItem(int row) {
        if (m_itemType->numbered == ItemType::First) {
            if (m_itemType->firstValue.isEmpty())
                m_programa.Main(firstOperand, row,
                                Buscaestado(m_sistema, m_programa.Main(secondOperand, row)));
            else if (isWire(m_programa.Main(firstOperand, row))) // the selector leaves no result
                m_programa.Main(firstOperand, row, m_itemType->firstValue.toString());
        }
        takeNumberOff(row, firstOperand);
        takeNumberOff(row, secondOperand);
    }

    void numberItem(int row) {
        int column = m_itemType->numbered == ItemType::First    ? firstOperand
                     : m_itemType->numbered == ItemType::Second ? secondOperand
                                                                : m_numberedColumn;
        if (column == 0)
            column = labelledColumn(row);
        if (m_items == 1)
            m_numberedColumn = column;
        if (column == 0)
            return;
        m_programa.Main(column, row, u"[_[ ITEM "_s + zeroPadded(m_items, 2) + u" ]_]"_s);
        takeNumberOff(row, column == firstOperand ? secondOperand : firstOperand);
    }

    bool isLabelled(int row, int column) const {
        return isItemPlaceholder(m_programa.Main(column, row));
    }
    int labelledColumn(int row) const {
        return isLabelled(row, firstOperand)    ? firstOperand
               : isLabelled(row, secondOperand) ? secondOperand
                                                : 0;
    }
    void takeNumberOff(int row, int column) {
        if (isLabelled(row, column))
            m_programa.Main(
                column, row,
                (column == firstOperand ? m_itemType->firstValue : m_itemType->secondValue)
                    .toString());
    }

    Programa61 &m_programa;
    const Sistema61 &m_sistema;
    int m_firstOpen; ///< row of the first block or selector that lacks its end

    int m_depth = 0;     ///< blocks and selectors open
    int m_group = -1;    ///< an outermost block and all within it
    QList<int> m_counts; ///< blocks opened in this group at each depth, counted from 0

    bool m_inSelector = false;
    QString m_itemInstruction; ///< empty until the selector's first item
    const ItemType *m_itemType = nullptr;
    int m_items = 0;
    int m_numberedColumn = 0; ///< where the user put the item number, 0: nowhere yet
};

/// The first block or selector that lacks its end.
int firstOpenRow(const Programa61 &programa, int first, int last) {
    QList<int> open;
    for (int row = first; row <= last; ++row) {
        const Structure structure = structureOf(programa, row);
        if (structure == Structure::Condition || structure == Structure::Selector)
            open.append(row);
        else if (structure == Structure::End && !open.isEmpty())
            open.removeLast();
    }
    return open.isEmpty() ? last + 1 : open.first();
}

/// A block placed within a line or taken out of it leaves levels that repeat or skip a place.
void closeUpLevels(Programa61 &programa, int first, int last) {
    bool changed = false;
    int previous = level::last;
    for (int row = first; row <= last; ++row) {
        const int present = levelOf(programa, row);
        const bool startsLine = row == first || present <= level::first || previous == level::last;
        const int right = startsLine ? level::first : previous + level::step;
        if (present != right) {
            setLevel(programa, row, right);
            changed |= levelOf(programa, row) == right;
        }
        previous = right;
    }
    if (changed)
        Actualizable(programa.marks, u"MEC");
}

} // namespace

Structure structureOf(const Programa61 &programa, int row) {
    if (levelOf(programa, row + 1) > levelOf(programa, row))
        return Structure::Within;
    return structureOf(programa.Main(Programa61::Instruction, row));
}

Structure structureOf(const QString &instruction) {
    const QString operation = left(instruction, 2);
    if (operation == u"JP" || operation == u"JZ" || operation == u"LA" || operation == u"LO")
        return Structure::Condition;
    if (operation == u"LE")
        return Structure::Alternative;
    if (operation == u"SC")
        return Structure::Selector;
    return operation == u"LP" ? Structure::End : Structure::None;
}

bool opensBlock(const Programa61 &programa, int row) {
    const Structure structure = structureOf(programa, row);
    return structure == Structure::Condition || structure == Structure::Selector
           || structure == Structure::Alternative;
}

int endOfBlock(const Programa61 &programa, int row, int segment) {
    for (int depth = 1; depth > 0 && isInSegment(programa, row + 1, segment);) {
        const Structure structure = structureOf(programa, ++row);
        depth += structure == Structure::Condition || structure == Structure::Selector;
        depth -= structure == Structure::End;
    }
    return row;
}

bool isItemPlaceholder(QStringView operand) {
    return operand.startsWith(u"[_[ ITEM");
}

void handSharedOperandOn(Programa61 &programa, int selector, int firstItem, int newFirst) {
    const QString instruction = programa.Main(Programa61::Instruction, firstItem);
    const ItemType *type = itemTypeOf(instruction);
    if (!type || structureOf(programa, selector) != Structure::Selector
        || programa.Main(Programa61::Instruction, newFirst) != instruction)
        return;
    const auto isShared = [&](int column) { // as the next item tells, or else its type
        const int other = std::max(firstItem + 1, newFirst);
        return programa.Main(Programa61::Instruction, other) == instruction
                   ? isItemPlaceholder(programa.Main(column, other))
                   : type->numbered
                         == (column == firstOperand ? ItemType::First : ItemType::Second);
    };
    for (const int column : {firstOperand, secondOperand})
        if (isShared(column))
            programa.Main(column, newFirst, programa.Main(column, firstItem));
}

void keepSharedOperand(Programa61 &programa, const Programa61 &before, int firstItem) {
    if (structureOf(programa, firstItem - 1) != Structure::Selector)
        return;
    constexpr int fromValueToType = Programa61::OperandType - Programa61::OperandValue;
    for (const int column : {firstOperand, secondOperand}) {
        const int type = column + fromValueToType;
        if (isItemPlaceholder(programa.Main(column, firstItem + 1))
            && programa.Main(type, firstItem) == before.Main(type, firstItem))
            programa.Main(column, firstItem, before.Main(column, firstItem));
    }
}

std::optional<StructureError> Armacondicionales(Programa61 &programa, const Sistema61 &sistema,
                                                int segment) {
    const int first = programa.Mapa(Programa61::FirstRow, segment);
    const int last = programa.Mapa(Programa61::LastRow, segment);
    closeUpLevels(programa, first, last);

    StructureWalk walk(programa, sistema, firstOpenRow(programa, first, last));
    for (int row = first; row <= last; ++row)
        if (const QStringView message = walk.visit(row); !message.isEmpty())
            return StructureError{message.toString(), row};
    return {};
}
