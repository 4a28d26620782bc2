#pragma once

#include <QByteArray>
#include <QList>
#include <QString>
#include <QStringView>

#include <optional>

/// A formatted text as a value: program documents, the project documentation, help texts.
///
/// Positions count the characters of text() from 0; the line end between two paragraphs is CR LF
/// and counts as two. Work grows with the length of the text, not with its square.
class RichText {
public:
    /// How characters look. A value that is not given is that of the window that shows the text.
    struct Style {
        QString font;
        int halfPoints = 0;
        bool bold = false, italic = false, underline = false, strike = false;
        std::optional<quint32> color, background; ///< 0xRRGGBB
        bool operator==(const Style &) const = default;
    };
    /// Characters that follow each other and look the same.
    struct Run {
        qsizetype length = 0;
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
    explicit RichText(const QString &plain);

    /// Nothing when the bytes are not RTF.
    static std::optional<RichText> fromRtf(const QByteArray &rtf);
    /// What is written reads back unchanged, and written again it gives the same bytes.
    QByteArray toRtf() const;

    const QString &text() const { return m_text; }
    qsizetype length() const { return m_text.size(); }
    bool isEmpty() const { return m_text.isEmpty(); }

    /// Position of the first `needle` at or after `from`, -1 when there is none.
    qsizetype find(QStringView needle, qsizetype from = 0,
                   Qt::CaseSensitivity cases = Qt::CaseInsensitive) const;

    RichText mid(qsizetype position, qsizetype length = -1) const;
    /// A plain text takes the look of the character before it; all else keeps its own.
    void insert(qsizetype position, const QString &plain);
    void insert(qsizetype position, const RichText &other);
    void remove(qsizetype position, qsizetype length);

    Info info;

    const QList<Run> &runs() const { return m_runs; }
    const QList<Paragraph> &paragraphs() const { return m_paragraphs; }
    void setStyle(qsizetype position, qsizetype length, const Style &style);
    void setParagraph(qsizetype index, const Paragraph &paragraph);

    bool operator==(const RichText &) const = default;

private:
    QString m_text;
    QList<Run> m_runs;                 ///< cover the text without a gap; neighbours differ
    QList<Paragraph> m_paragraphs{{}}; ///< one more than the text has line ends
};
