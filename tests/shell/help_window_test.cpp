#include "editor/documents/frmdoc61.h"
#include "platform/text.h"
#include "platform/whole_file.h"
#include "shell/help_window.h"
#include "support/printers.h"

#include <QDir>
#include <QLineEdit>
#include <QListWidget>
#include <QRegularExpression>
#include <QTextBlock>
#include <QTextBrowser>

#include <gmock/gmock.h>

static void loadPages() {
    Q_INIT_RESOURCE(shell);
}

namespace {

class Help : public testing::Test {
protected:
    static void SetUpTestSuite() { loadPages(); }

    HelpWindow window{nullptr};
    QListWidget &index = *window.findChild<QListWidget *>(u"Indiceayuda"_s);
    QTextBrowser &text = *window.findChild<QTextBrowser *>(u"Textoayuda"_s);

    QString title() const { return text.document()->firstBlock().text(); }
    QStringList listed() const {
        QStringList titles;
        for (int row = 0; row < index.count(); ++row)
            if (!index.item(row)->isHidden())
                titles.append(index.item(row)->text());
        return titles;
    }
};

TEST_F(Help, FindsPagesByContextAndThroughLinks) {
    EXPECT_EQ(title(), u"Primeros pasos"_s);
    window.showPage(frmDoc61::assemblyHelpPage);
    EXPECT_EQ(title(), u"Paquete en Assembler"_s);
    EXPECT_EQ(index.currentItem()->text(), title());
    text.setSource(QUrl(u"teclas.md"_s));
    EXPECT_EQ(index.currentItem()->text(), u"Teclas"_s);
    window.showPage(4711);
    EXPECT_EQ(title(), u"Primeros pasos"_s);
}

TEST_F(Help, ListsThePagesThatHoldAllWords) {
    auto &search = *window.findChild<QLineEdit *>(u"Busquedaayuda"_s);
    search.setText(u"PLT deshacer"_s);
    EXPECT_EQ(listed(), QStringList{u"Paquete en Assembler"_s});
    EXPECT_EQ(title(), u"Paquete en Assembler"_s);
    search.setText(u"xyzzy"_s);
    EXPECT_TRUE(listed().isEmpty());
    window.showIndex();
    EXPECT_EQ(listed().size(), index.count());
}

TEST_F(Help, EveryPageIsListedAndEveryLinkLeadsToOne) {
    const QDir pages(u":/help"_s);
    EXPECT_EQ(index.count(), int(pages.entryList().size()));
    static const QRegularExpression link(u"\\]\\(([^)]*)\\)"_s);
    for (const QString &page : pages.entryList()) {
        const QString content = QString::fromUtf8(readFile(pages.filePath(page)).value());
        for (const QRegularExpressionMatch &match : link.globalMatch(content))
            EXPECT_TRUE(pages.exists(match.captured(1))) << page << ": " << match.captured(1);
    }
}

} // namespace
