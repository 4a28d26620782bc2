#include "ahc08/output.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <string_view>

// Any text ends in a program or in errors, and what is written about it grows with the text only.

namespace {

void require(bool condition) {
    if (!condition)
        std::abort();
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t *data, std::size_t size) {
    constexpr std::size_t mostPerByte = 100, mostBesides = 200;
    const ahc08::Program program = ahc08::assemble({reinterpret_cast<const char *>(data), size});
    require(ahc08::listing(program).size() <= mostPerByte * size + mostBesides);
    require(ahc08::problemReport(program).size() <= mostPerByte * size + mostBesides);
    require(ahc08::records(program).size() <= mostPerByte * size + mostBesides);
    return 0;
}
