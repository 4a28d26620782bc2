#include "model/program/comments.h"

#include "model/program/rows.h"
#include "platform/text.h"

RowComment RowComment::parse(QStringView stored) {
    constexpr qsizetype tagLength = 8; // "_V_01_00"
    RowComment comment;
    comment.off = stored.startsWith(u';');
    if (comment.off)
        stored = stored.sliced(1);
    if (stored.startsWith(u"_V_"))
        comment.tag = left(stored, tagLength);
    comment.text = trim(stored.sliced(comment.tag.size()));
    return comment;
}

RowComment RowComment::of(const Programa61 &programa, int row) {
    return parse(programa.Main(Programa61::RowComment, row));
}

QString RowComment::stored() const {
    return (off ? u";"_s : QString()) + (tag.isEmpty() ? tag : tag + u' ') + text;
}

RowComment RowComment::retyped(const QString &typed) const {
    const QString line = trim(typed);
    const bool isMarked = line.startsWith(u';');
    const QString words = trim(line.sliced(isMarked));
    const bool areOthers = words.compare(text, Qt::CaseInsensitive) != 0; // typed in capitals
    return {isMarked || (off && areOthers), tag, words};
}

void setLineComment(Programa61 &programa, int row, const QString &typed) {
    const int last = lastOfLine(programa, row, programa.Tarea);
    row = lineStart(programa, row);
    const RowComment line = RowComment::of(programa, row).retyped(typed);
    for (; row <= last; ++row) {
        const RowComment comment{line.off, RowComment::of(programa, row).tag, line.text};
        programa.Main(Programa61::RowComment, row, comment.stored());
    }
}

bool areSwitchedOff(const Programa61 &programa, int firstRow, int lastRow) {
    for (int row = firstRow; row <= lastRow; ++row)
        if (!RowComment::of(programa, row).off)
            return false;
    return true;
}

void switchOff(Programa61 &programa, int firstRow, int lastRow, bool off) {
    for (int row = firstRow; row <= lastRow; ++row) {
        RowComment comment = RowComment::of(programa, row);
        comment.off = off;
        programa.Main(Programa61::RowComment, row, comment.stored());
    }
}
