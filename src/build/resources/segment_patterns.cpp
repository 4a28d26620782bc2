#include "build/resources/segment_patterns.h"

#include "platform/codepage.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <QRegularExpression>

namespace {

constexpr struct {
    char character;
    QStringView segments;
} litSegments[] = {
    {'-', u"g"},      {'0', u"abcdef"}, {'1', u"bc"},     {'2', u"abdeg"}, {'3', u"abcdg"},
    {'4', u"bcfg"},   {'5', u"acdfg"},  {'6', u"acdefg"}, {'7', u"abc"},   {'8', u"abcdefg"},
    {'9', u"abcdfg"}, {'=', u"dg"},     {'A', u"abcefg"}, {'B', u"cdefg"}, {'C', u"adef"},
    {'D', u"bcdeg"},  {'E', u"adefg"},  {'F', u"aefg"},   {'G', u"acdef"}, {'H', u"bcefg"},
    {'I', u"ef"},     {'J', u"bcde"},   {'L', u"def"},    {'N', u"ceg"},   {'O', u"cdeg"},
    {'P', u"abefg"},  {'Q', u"abcfg"},  {'R', u"eg"},     {'S', u"acdfg"}, {'T', u"defg"},
    {'U', u"bcdef"},  {'V', u"cde"},    {'Y', u"bcdfg"},  {'Z', u"abdeg"}, {'_', u"d"},
};

/// "\3F\06"; any other character is its own code.
QList<int> writtenPatterns(const QString &text) {
    constexpr int most = 0xFF;
    static const QRegularExpression element(uR"(\\([0-9A-Fa-f]{2})|.)"_s);
    QList<int> patterns;
    for (const QRegularExpressionMatch &match : element.globalMatch(text))
        patterns += match.hasCaptured(1) ? hexadecimalNumber(match.captured(1))
                                         : quint8(byteOf(match.captured().front()));
    return patterns.mid(0, most);
}

} // namespace

SegmentPatterns segmentPatterns(const Sistema61 &sistema, const QList<int> &bits) {
    if (const QString written = sistema[cell::segmentTable]; !written.isEmpty())
        return {wholeNumber(sistema[cell::segmentBase]) & 0xFF, writtenPatterns(written)};
    SegmentPatterns table{'-', QList<int>('_' - '-' + 1)};
    for (const auto &[character, segments] : litSegments)
        for (const QChar segment : segments)
            table.patterns[character - table.first] |= 1 << bits[segment.unicode() - u'a'];
    if (sistema[cell::fieldsFromLeft] == u"1") { // a text in memory may have small letters
        constexpr int betweenCases = 'a' - 'A';
        for (int small = '_' + 1; small <= 'z'; ++small)
            table.patterns += small < 'a' ? 0 : table.patterns[small - betweenCases - table.first];
    }
    return table;
}

SegmentPatterns decoderPatterns(const QList<int> &bits) {
    SegmentPatterns table{'0', QList<int>(1 << decoderInputs)};
    for (int value = 0; value < table.patterns.size(); ++value)
        for (int input = 0; input < decoderInputs; ++input)
            table.patterns[value] |= (value >> input & 1) << bits[input];
    return table;
}
