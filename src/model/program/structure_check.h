#pragma once

#include "model/program/programa61.h"

#include <QString>

#include <optional>

class Sistema61;

/// What a block does to the structure of its segment.
enum class Structure {
    None,
    Within,      ///< a further block of its line decides
    Condition,   ///< opens a conditional block
    Alternative, ///< of the innermost conditional block
    Selector,    ///< opens a selector, whose items follow
    End          ///< of the innermost block or selector
};
Structure structureOf(const Programa61 &programa, int row);
Structure structureOf(const QString &instruction); ///< at the end of its line
/// A conditional block or a selector opens there, or the alternative of one.
bool opensBlock(const Programa61 &programa, int row);
/// The row in which it ends, or else the segment.
int endOfBlock(const Programa61 &programa, int row, int segment);

/// "[_[ ITEM 01 ]_]" stands in every item of a selector but the first, for the operand they share.
bool isItemPlaceholder(QStringView operand);
/// That operand stands in the first item, of which the row in front is the selector's. The item in
/// another row takes it over, to be the first one from now on.
void handSharedOperandOn(Programa61 &programa, int selector, int firstItem, int newFirst);
/// Another device has taken the place that the first item has had `before`.
void keepSharedOperand(Programa61 &programa, const Programa61 &before, int firstItem);

/// The first block that stands where it may not.
struct StructureError {
    QString message;
    int row;
    bool operator==(const StructureError &) const = default;
};

/// Labels the conditional blocks and selectors of a segment, which the build pairs by these labels,
/// and numbers the items of selectors as soon as these have their end. Rows behind an error keep
/// their old labels. Levels that leave a gap on their line are closed up first.
std::optional<StructureError> Armacondicionales(Programa61 &programa, const Sistema61 &sistema,
                                                int segment);
