#include "ahc08/output.h"
#include "ahc08/text.h"

namespace ahc08 {

namespace {

constexpr std::size_t bytesPerRecord = 32;

std::string record(char type, std::int64_t address, const Code &bytes) {
    constexpr std::int64_t addressAndSum = 3;
    const std::int64_t count = std::int64_t(bytes.size()) + addressAndSum;
    std::int64_t sum = count + (address >> 8) + address;
    std::string text = {'S', type};
    text += hexadecimal(count, 2) + hexadecimal(address, 4);
    for (const std::uint8_t byte : bytes) {
        text += hexadecimal(byte, 2);
        sum += byte;
    }
    return text + hexadecimal(~sum, 2) + "\r\n";
}

} // namespace

std::string records(const Program &program) {
    std::string text;
    std::int64_t start = 0;
    Code bytes; // collected for the next record
    const auto finishRecord = [&] {
        if (!bytes.empty())
            text += record('1', start, bytes);
        bytes.clear();
    };
    for (const std::size_t line : program.linesByAddress()) {
        std::int64_t address = program.placed[line].address;
        for (const std::uint8_t byte : program.placed[line].code) {
            if (address != start + std::int64_t(bytes.size()) || bytes.size() == bytesPerRecord)
                finishRecord();
            if (bytes.empty())
                start = address;
            bytes.push_back(byte);
            ++address;
        }
    }
    finishRecord();
    return text + record('9', 0, {});
}

} // namespace ahc08
