#include "ahc08/output.h"

#include "ahc08/text.h"

#include <algorithm>

namespace ahc08 {

namespace {

constexpr std::size_t codeBytesShown = 8; ///< in one line; longer code goes on below
constexpr std::size_t numberWidth = 6;
constexpr std::size_t nameWidth = 24;
constexpr std::string_view lineEnd = "\r\n";

std::string padded(std::string text, std::size_t width) {
    text.resize(std::max(text.size() + 1, width + 1), ' ');
    return text;
}

/// "8000 A612             12 "
void appendPlace(std::string &text, std::int64_t address, const Code &code, std::size_t from) {
    std::string bytes;
    for (std::size_t i = from; i < std::min(from + codeBytesShown, code.size()); ++i)
        bytes += hexadecimal(code[i], 2);
    text += hexadecimal(address + std::int64_t(from), 4) + ' '
            + padded(std::move(bytes), 2 * codeBytesShown);
}

void appendNames(std::string &text, const Names &names) {
    std::vector<std::pair<std::string_view, std::int64_t>> sorted;
    for (const auto &[name, known] : names.all())
        if (known.value.defined)
            sorted.emplace_back(name, known.value.number);
    std::ranges::sort(sorted);
    text += lineEnd;
    text += "NOMBRES Y DIRECCIONES";
    text += lineEnd;
    for (const auto &[name, value] : sorted)
        text.append(padded(std::string(name), nameWidth))
            .append(hexadecimal(value, 4))
            .append(lineEnd);
}

void appendAreas(std::string &text, const Program &program) {
    text.append(lineEnd).append("ZONAS DE MEMORIA").append(lineEnd);
    for (const auto &[first, end] : areasOf(program))
        text.append(hexadecimal(first, 4))
            .append(" ")
            .append(hexadecimal(end - 1, 4))
            .append(lineEnd);
}

} // namespace

std::string listing(const Program &program) {
    std::string text;
    for (std::size_t i = 0; i < program.lines.size(); ++i) {
        const auto &[address, size, code] = program.placed[i];
        const std::string number = std::to_string(i + 1);
        appendPlace(text, address, code, 0);
        text.append(numberWidth - std::min(numberWidth, number.size()), ' ').append(number);
        text.append("  ").append(program.lines[i].text).append(lineEnd);
        for (std::size_t from = codeBytesShown; from < code.size(); from += codeBytesShown) {
            appendPlace(text, address, code, from);
            text += lineEnd;
        }
    }
    if (program.problems.empty()) {
        appendNames(text, program.names);
        appendAreas(text, program);
    } else {
        text.append("**** FATAL ERROR ***** ASSEMBLY ABORTED ****").append(lineEnd);
    }
    return text;
}

std::string problemReport(const Program &program) {
    std::string text;
    for (const auto &[line, problem] : program.problems) {
        text += inCodePage("Línea ") + std::to_string(line + 1) + ": " + problem;
        text.append(lineEnd)
            .append("    ")
            .append(trimmed(program.lines[line].text))
            .append(lineEnd);
    }
    if (program.furtherProblems > 0)
        text.append("Y otros ")
            .append(std::to_string(program.furtherProblems))
            .append(" errores")
            .append(lineEnd);
    return text;
}

} // namespace ahc08
