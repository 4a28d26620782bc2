#include "build/codegen/optional_pieces.h"

#include "platform/text.h"

#include <QList>

#include <algorithm>

namespace {

constexpr QStringView pieceBegins = u";WHEN USED ", pieceEnds = u";END USED";
const QString allBits = u"*,"_s;

/// The names of the system in an operand: they end with "_".
QStringList systemNamesIn(QStringView operand) {
    QStringList names;
    qsizetype start = 0;
    for (qsizetype at = 0; at < operand.size(); ++at) {
        if (operand[at] == u'_')
            names += upper(operand.sliced(start, at + 1 - start));
        else if (!operand[at].isLetterOrNumber())
            start = at + 1;
    }
    return names;
}

/// The part of the operand that the instruction reads.
QStringView readPart(const AssemblyLine &line, const QString &instruction) {
    constexpr QStringView onlyWrite[] = {u"STA", u"STX", u"STHX", u"CLR", u"BSET", u"BCLR"};
    if (std::ranges::find(onlyWrite, instruction) != std::end(onlyWrite))
        return {};
    return instruction == u"MOV" ? line.operand.left(line.operand.lastIndexOf(u',')) : line.operand;
}

struct Piece {
    QStringView text;
    QStringList wanted = {}; ///< one of them keeps it; none: it stays
};

/// Where the line begins that starts with the mark; the end of the text when there is none.
qsizetype markedLine(QStringView code, QStringView mark, qsizetype from) {
    qsizetype at = code.indexOf(mark, from);
    while (at > 0 && code[at - 1] != u'\n')
        at = code.indexOf(mark, at + 1);
    return at < 0 ? code.size() : at;
}

qsizetype behindLine(QStringView code, qsizetype start) {
    const qsizetype end = code.indexOf(u'\n', start);
    return end < 0 ? code.size() : end + 1;
}

QList<Piece> piecesOf(QStringView code) {
    QList<Piece> pieces;
    for (qsizetype at = 0; at < code.size();) {
        const qsizetype mark = markedLine(code, pieceBegins, at);
        pieces.append({code.sliced(at, mark - at)});
        const qsizetype start = behindLine(code, mark), end = markedLine(code, pieceEnds, start);
        const QString wanted = code.sliced(mark, start - mark).mid(pieceBegins.size()).toString();
        pieces.append({code.sliced(start, end - start), wanted.simplified().split(u' ')});
        at = behindLine(code, end);
    }
    return pieces;
}

} // namespace

void Mentions::add(QStringView code) {
    for (const QStringView line : code.tokenize(lineEnd))
        add(AssemblyLine::parse(line));
}

void Mentions::add(const AssemblyLine &line) {
    if (line.operand.isEmpty())
        return;
    for (const QString &name : systemNamesIn(line.operand))
        m_found.insert(name);
    const QString instruction = upper(line.mnemonic);
    const bool testsOneBit =
        (instruction == u"BRSET" || instruction == u"BRCLR") && line.operand.indexOf(u',') == 1;
    const QString bits = testsOneBit ? line.operand.first(2).toString() : allBits;
    for (const QString &name : systemNamesIn(readPart(line, instruction)))
        m_found.insert(bits + name);
}

bool Mentions::has(const QString &what) const {
    const qsizetype comma = what.indexOf(u',');
    return m_found.contains(what)
           || (comma >= 0 && m_found.contains(allBits + what.sliced(comma + 1)));
}

QString withoutUnusedPieces(const QString &code) {
    if (!code.contains(pieceBegins))
        return code;
    QList<Piece> pieces = piecesOf(code);
    Mentions mentions;
    for (const Piece &piece : pieces)
        if (piece.wanted.isEmpty())
            mentions.add(piece.text);

    const auto isWanted = [&mentions](const Piece &piece) {
        return std::ranges::any_of(piece.wanted,
                                   [&mentions](const QString &what) { return mentions.has(what); });
    };
    for (auto next = std::ranges::find_if(pieces, isWanted); next != pieces.end();
         next = std::ranges::find_if(pieces, isWanted)) {
        next->wanted.clear();
        mentions.add(next->text);
    }

    QString kept;
    for (const Piece &piece : pieces)
        if (piece.wanted.isEmpty())
            kept += piece.text;
    return kept;
}
