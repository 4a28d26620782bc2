#include "best_time.h"
#include "platform/rich_text.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

// What it takes to write and to read the largest program: 4,000 lines of 29 cells.

namespace {

constexpr int lines = 4000;
constexpr int cellsPerLine = 29;
constexpr int repetitions = 10;

QString program() {
    const QString cells[] = {QStringLiteral("193"),
                             QStringLiteral("SI\\{ENTRADA_1 = ACTIVA}"),
                             QStringLiteral(""),
                             QStringLiteral("C:\\Zvs\\Rutinas\\Teclado.Zvm"),
                             QStringLiteral("Válvula de señal"),
                             QStringLiteral("-1"),
                             QStringLiteral("{0}")};
    QString text;
    for (int line = 0; line < lines; ++line) {
        for (int cell = 0; cell < cellsPerLine; ++cell)
            text += cells[std::size_t(line + cell) % std::size(cells)] + u'\t';
        text += QStringLiteral("\r\n");
    }
    return text;
}

} // namespace

int main() {
    const RichText text(program());
    QByteArray rtf;
    std::optional<RichText> again;
    const double writing = bestMilliseconds(repetitions, [&] { rtf = text.toRtf(); });
    const double reading = bestMilliseconds(repetitions, [&] { again = RichText::fromRtf(rtf); });
    std::printf("%lld characters, %lld bytes of RTF: written in %.1f ms, read in %.1f ms\n",
                qlonglong(text.length()), qlonglong(rtf.size()), writing, reading);
    return again == text ? EXIT_SUCCESS : EXIT_FAILURE;
}
