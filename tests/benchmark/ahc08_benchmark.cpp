#include "ahc08/output.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>

// What it takes to assemble and list 30,000 lines like those of a large program.

namespace {

constexpr int lines = 30'000;
constexpr int linesPerRow = 10;
constexpr int repetitions = 10;

std::string program() {
    std::string text = "FLAG0_:\tEQU\t$40\nDAT00_:\tEQU\t$41\n\t\tORG\t$0100\n";
    for (int row = 0; row < lines / linesPerRow; ++row) {
        const std::string label = "LI" + std::to_string(row);
        // One in eight leads over the rows behind it, as the end of an IF does.
        const std::string skipped =
            row % 8 == 0 ? "LI" + std::to_string(std::min(row + 9, lines / linesPerRow - 1))
                         : label;
        text += "\t\tBRCLR\t0,FLAG0_," + skipped
                + "9_\n"
                  "\t\tLDA\tDAT00_\n"
                  "\t\tCMP\t#!10\n"
                  "\t\tBHI\t* + 4\n"
                  "\t\tBSET\t0,FLAG0_\n"
                  "\t\tMOV\t#{("
                + label
                + "9_ / !256) & !255},{DAT00_ + 1}\n"
                  "\t\tLDX\tDAT00_ ; texto\n"
                  "\t\tSTX\tDAT00_\n"
                  "' "
                + label + "\n" + label + "9_:\n";
    }
    return text;
}

} // namespace

int main() {
    const std::string source = program();
    double best = 1e9;
    bool sound = true;
    for (int i = 0; i < repetitions; ++i) {
        const auto start = std::chrono::steady_clock::now();
        const ahc08::Program result = ahc08::assemble(source);
        const std::string texts = ahc08::listing(result) + ahc08::records(result);
        const std::chrono::duration<double, std::milli> time =
            std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count());
        sound = sound && result.problems.empty() && !texts.empty();
    }
    std::printf("%d lines, %zu bytes: assembled and listed in %.1f ms\n", lines, source.size(),
                best);
    return sound ? EXIT_SUCCESS : EXIT_FAILURE;
}
