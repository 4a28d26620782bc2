#pragma once

#include <QString>

#include <optional>

/// A chip library names a block of lines once and uses it in many places:
///
///     ;SETMACRO:[[NAME]]
///     the lines of the block, one at least
///     ;ENDMACRO:[[NAME]]
///     ...
///     ;GETMACRO:[[NAME]]
///
/// Answers the text with the lines of the block in the place of each use; what stands behind the
/// name of a use stays behind the block. The first definition of a name counts. Definitions
/// disappear with both line ends around them, so that the line before one and the line behind it
/// become one line: an empty line belongs before a definition. A use disappears with its line when
/// its name has no definition, and inside its own block.
///
/// Answers nothing when the blocks would unfold to more text than a library can sensibly hold.
std::optional<QString> Extraebloques(const QString &text);
