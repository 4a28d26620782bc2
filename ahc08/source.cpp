#include "ahc08/source.h"

#include "ahc08/text.h"

#include <algorithm>

namespace ahc08 {

namespace {

std::string_view firstWord(std::string_view text) {
    return text.substr(0,
                       std::size_t(std::ranges::find_if_not(text, isNameCharacter) - text.begin()));
}

/// The length of the text up to the first `end` that stands in no quoted text.
std::size_t lengthUpTo(char end, std::string_view text) {
    bool quoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '"')
            quoted = !quoted;
        else if (text[i] == end && !quoted)
            return i;
    }
    return text.size();
}

std::vector<std::string_view> operandsOf(std::string_view field) {
    std::vector<std::string_view> operands;
    if (field.empty())
        return operands;
    for (;;) {
        const std::size_t length = lengthUpTo(',', field);
        operands.push_back(trimmed(field.substr(0, length)));
        if (length == field.size())
            return operands;
        field.remove_prefix(length + 1);
    }
}

Line lineOf(std::string_view text) {
    Line line;
    line.text = text;
    std::string_view rest = trimmed(text);
    if (rest.starts_with('\''))
        return line;
    rest = trimmed(rest.substr(0, lengthUpTo(';', rest)));

    const std::string_view word = firstWord(rest);
    if (!word.empty() && rest.substr(word.size()).starts_with(':')) {
        line.label = word;
        rest = trimmed(rest.substr(word.size() + 1));
    }
    // What begins with no letter is no mnemonic either, and is shown as it stands.
    line.mnemonic = firstWord(rest);
    if (line.mnemonic.empty())
        line.mnemonic = rest;
    line.operation = findOperation(line.mnemonic);
    line.operands = operandsOf(trimmed(rest.substr(line.mnemonic.size())));
    return line;
}

} // namespace

std::vector<Line> linesOf(std::string_view source) {
    std::vector<Line> lines;
    while (!source.empty()) {
        const std::size_t length = std::min(source.find('\n'), source.size());
        std::string_view text = source.substr(0, length);
        source.remove_prefix(std::min(length + 1, source.size()));
        if (text.ends_with('\r'))
            text.remove_suffix(1);
        lines.push_back(lineOf(text));
    }
    return lines;
}

} // namespace ahc08
