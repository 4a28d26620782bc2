#pragma once

#include "platform/rich_text.h"

class QTextCursor;
class QTextDocument;

// Between the program's formatted texts and Qt's.

void insertFormatted(QTextCursor cursor, const RichText &text);

/// All that a `RichText` can hold of it. The cells of a table become lines, the items of a list get
/// their marks as text, pictures are left out.
RichText formattedText(const QTextDocument &document);
