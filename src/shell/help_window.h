#pragma once

#include <QWidget>

class Componentes62;
class QLineEdit;
class QListWidget;
class QTextBrowser;

/// The help pages. Each has a context number, by which a window names the page that explains it:
/// its `helpContext()`.
class HelpWindow : public QWidget {
    Q_OBJECT
public:
    enum Context { contents = 1010 };

    HelpWindow(const Componentes62 &componentes, QWidget *parent);

    /// A number without a page shows the first one.
    void showPage(int context = contents);
    void showIndex();  ///< ready for the arrow keys
    void showSearch(); ///< ready to type in

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    void bringUp();
    void listMatches(const QString &typed);
    void openListed(int row);
    void select(const QUrl &shown); ///< in the list: a link in the text was followed

    const Componentes62 &m_componentes;
    QLineEdit *m_search;
    QListWidget *m_pages;
    QTextBrowser *m_text;
};
