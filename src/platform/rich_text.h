#pragma once

#include <QByteArray>
#include <QList>
#include <QString>
#include <QStringView>

#include <optional>
#include <utility>

/// A formatted text as a value: program documents, the project documentation, help texts.
///
/// Positions count the characters of text() from 0; the line end between two paragraphs is CR LF
/// and counts as two. A position between CR and LF means the one after them, so that no range ever
/// holds half a line end; one outside the text means its nearer end.
///
/// Work grows with the length of the text, not with its square, when a text is read, written,
/// searched, put together or formatted from front to back. An edit in the middle moves what
/// follows.
class RichText {
public:
    /// How characters look. A value that is not given is that of the window that shows the text.
    struct Style {
        QString font;
        int halfPoints = 0;
        bool bold = false, italic = false, underline = false, strike = false;
        std::optional<quint32> color{}, background{}; ///< 0xRRGGBB
        bool operator==(const Style &) const = default;

        static constexpr qsizetype longestFont = 64;
    };
    /// Characters that follow each other and look the same, from the end of the run before.
    struct Run {
        qsizetype end = 0; ///< position after the last character
        Style style;
        bool operator==(const Run &) const = default;
    };
    struct Paragraph {
        enum class Alignment { Left, Right, Center, Justified } alignment = Alignment::Left;
        int leftIndent = 0, rightIndent = 0, firstIndent = 0; ///< twips
        bool operator==(const Paragraph &) const = default;
    };
    struct Info {
        QString title, author, comment;
        bool operator==(const Info &) const = default;
    };

    RichText() = default;
    /// Whatever ends a line in `plain`, a lone CR or LF too, becomes CR LF; so with insert().
    explicit RichText(const QString &plain);

    /// Nothing when the bytes are not RTF. A damaged or cut document gives what can be read of it.
    static std::optional<RichText> fromRtf(const QByteArray &rtf);
    /// What is written reads back unchanged, and written again it gives the same bytes.
    QByteArray toRtf() const;

    const QString &text() const { return m_text; }
    qsizetype length() const { return m_text.size(); }
    bool isEmpty() const { return m_text.isEmpty(); }

    /// Position of the first `needle` at or after `from`, -1 when there is none.
    qsizetype find(QStringView needle, qsizetype from = 0,
                   Qt::CaseSensitivity cases = Qt::CaseInsensitive) const;

    /// A part with its formatting, to the end of the text when no length is given; without info.
    RichText mid(qsizetype position, qsizetype length = -1) const;
    /// A plain text takes the look of the character before it and of the paragraph it goes into;
    /// at the start of a text it has no look of its own.
    void insert(qsizetype position, const QString &plain);
    /// Paragraphs that hold text already keep their alignment and indents, the others bring theirs.
    void insert(qsizetype position, const RichText &other);
    void remove(qsizetype position, qsizetype length);

    Info info;

    const QList<Run> &runs() const { return m_runs; }
    const QList<Paragraph> &paragraphs() const { return m_paragraphs; }
    /// Sizes, indents and font names are held within what a document can say.
    void setStyle(qsizetype position, qsizetype length, const Style &style);
    void setParagraph(qsizetype index, const Paragraph &paragraph);

    bool operator==(const RichText &other) const {
        return m_text == other.m_text && m_runs == other.m_runs
               && m_paragraphs == other.m_paragraphs && info == other.info;
    }

    /// CR, LF and the line and paragraph separators of Unicode.
    static bool endsLine(QChar character) {
        return character == u'\r' || character == u'\n' || character == QChar::LineSeparator
               || character == QChar::ParagraphSeparator;
    }

private:
    qsizetype bounded(qsizetype position) const;
    std::pair<qsizetype, qsizetype> range(qsizetype position, qsizetype length) const;
    qsizetype runAt(qsizetype position) const;
    qsizetype paragraphAt(qsizetype position) const;
    qsizetype splitRun(qsizetype position);
    void joinRuns(qsizetype index);
    void shift(qsizetype run, qsizetype start, qsizetype distance);
    void splice(qsizetype position, RichText part);

    QString m_text;
    QList<Run> m_runs;                 ///< cover the text without a gap; neighbours differ
    QList<Paragraph> m_paragraphs{{}}; ///< one more than the text has line ends
    QList<qsizetype> m_starts;         ///< where the paragraphs after the first one start
};

Q_DECLARE_TYPEINFO(RichText::Run, Q_RELOCATABLE_TYPE);
