#pragma once

class Sistema61;
struct Workbench;

/// Whether a change of the configuration leaves each name with one meaning, by the rule of the
/// build; the user is told of the first name that it does not. Names that had two before count for
/// nothing.
[[nodiscard]] bool keepsNamesApart(Workbench &workbench, const Sistema61 &before,
                                   const Sistema61 &after);
