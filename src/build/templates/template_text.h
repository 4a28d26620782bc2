#pragma once

#include <QList>
#include <QString>
#include <QStringView>

#include <optional>

/// The text that is still to be read, line by line. What is put in front of it lies on top of it
/// with a read position of its own, so that no long text is ever copied.
class TemplateText {
public:
    /// Texts put in while one chunk is read, and texts put in by one another. A text that asks for
    /// itself would never end.
    static constexpr int mostInsertions = 1000;
    static constexpr qsizetype mostUnread = 16'000'000; ///< characters

    explicit TemplateText(const QString &text = {});

    /// Counts insertions from here on; the next one is asked for by no line of the text.
    void beginChunk();
    /// Puts a text in front of all that is left to be read. False: there is no end to it.
    [[nodiscard]] bool insert(QString text);

    /// The next line without its line end; nothing when no closed line is left.
    std::optional<QString> next();
    std::optional<QStringView> peek();
    /// The next line consists of asterisks but for its first two characters.
    bool atSeparator();

    /// Where the next line stands.
    struct Place {
        int source = 0;
        qsizetype position = 0;
    };
    Place place();
    /// Goes back to a place and forgets what was put in behind it. False: the text around that
    /// place is used up.
    bool returnTo(Place place);

private:
    struct Source {
        QString text;
        qsizetype position = 0;
        int number = 0;  ///< no two sources have the same
        int nesting = 0; ///< how many texts asked for one another until this one was put in
        qsizetype unread() const { return text.size() - position; }
    };

    void push(const QString &text, int nesting);
    void pop();
    void dropFinished();

    QList<Source> m_sources; ///< the template first, the text that is being read last
    int m_sourceCount = 0;
    int m_insertions = 0;
    int m_nesting = 0; ///< of the next text that is put in
    qsizetype m_unread = 0;
};
