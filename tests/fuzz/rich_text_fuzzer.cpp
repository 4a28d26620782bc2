#include "platform/rich_text.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>

// Whatever can be read can be written without loss, and taken apart and put together again.

namespace {

void require(bool condition) {
    if (!condition)
        std::abort();
}

void writeAndRead(const RichText &text) {
    const QByteArray rtf = text.toRtf();
    const std::optional<RichText> again = RichText::fromRtf(rtf);
    require(again == text);
    require(again->toRtf() == rtf);
}

void cutAndJoin(RichText text, qsizetype position) {
    text.info = {};
    RichText joined = text.mid(0, position);
    position = joined.length(); // which may have been inside a line end
    joined.insert(position, text.mid(position));
    require(joined == text);

    const RichText part = text.mid(position);
    joined.insert(position, part);
    joined.remove(position, part.length());
    require(joined.text() == text.text() && joined.runs() == text.runs());
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t *data, std::size_t size) {
    const QByteArray rtf(reinterpret_cast<const char *>(data), qsizetype(size));
    if (const std::optional<RichText> text = RichText::fromRtf(rtf)) {
        writeAndRead(*text);
        cutAndJoin(*text, text->length() / 2);
    }
    return 0;
}
