#include "workbench/build_failure.h"

#include "build/assembler/assembler_run.h"
#include "model/program/programa61.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace {

/// Every block ends with a label of its own, "LI00129_:" for row 12. Lines before it are the
/// block's unless they belong to a label of the runtime. 0: the line is no block's.
int blockAt(const QString &code, int line) {
    constexpr QStringView blockLabel = u"LI", endOfBlock = u"9_:";
    constexpr int rowDigits = 4;
    const QList<QStringView> lines = QStringView(code).split(u"\r\n");
    for (qsizetype i = line - 1; i >= 0 && i < lines.size(); ++i) {
        const QStringView text = lines[i];
        const bool hasLabel = !text.isEmpty() && text[0].isLetter() && text.contains(u':');
        if (!hasLabel)
            continue;
        if (!text.startsWith(blockLabel))
            return 0;
        if (text.sliced(blockLabel.size() + rowDigits).startsWith(endOfBlock))
            return wholeNumber(text.sliced(blockLabel.size(), rowDigits));
    }
    return 0;
}

} // namespace

QString BuildFailure::text() const {
    const QString start = u"ERROR "_s + QChar(char16_t(place)) + u':';
    if (place == Place::Routine)
        return start + zeroPadded(where, 5) + message;
    return start + zeroPadded(where, 4) + u' ' + message;
}

BuildFailure failureAt(const AssemblyError &error, const QString &code,
                       const Programa61 &programa) {
    using Place = BuildFailure::Place;
    const QString message = error.text + u"   "_s + error.source;
    if (const int row = blockAt(code, error.line); row > 0 && row <= programa.Cantidadmain())
        return {Place::Block, row, message};
    const qsizetype position = error.source.isEmpty() ? -1 : programa.Rutinas.indexOf(error.source);
    if (position >= 0)
        return {Place::Routine, int(position) + 1, message};
    return {Place::Setting, 0, message};
}
