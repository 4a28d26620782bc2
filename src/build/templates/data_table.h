#pragma once

#include "build/resources/build_context.h"

inline constexpr QStringView dataTableDirective = u";INCLUDE STRIN";

/// The table of bytes or words that a line ";INCLUDE STRING=label;count;<CCRR>" asks for, made from
/// the text of a cell: "\41" is a byte, "\\name\\" and "{expression}" are elements that the
/// assembler works out, any other character is its own code. A count fills the table up with $FF;
/// without one, the table is as long as the text.
QString dataTable(BuildContext &context, const QString &line);

/// How long the table of a cell such as "16:\01\02" becomes when its own count is asked for.
int bytesOfTable(const QString &cellText);
