#pragma once

#include "build/codegen/segment_code.h"
#include "build/resources/build_context.h"

/// What a segment's blocks have become, and the text of the template in front of it.
struct SheetCode {
    int segment; ///< -1: there is only the text
    const SegmentCode &code;
    QStringView text;
};

/// What a sheet keeps on the processor's stack covers the address to which it returns. Answers a
/// block that, on some way through its sheet, takes what is not there, or puts what nobody takes
/// back. `program` is all that the program's blocks have become.
std::optional<CompileFailure> checkStack(const BuildContext &context,
                                         const std::vector<SheetCode> &program);
