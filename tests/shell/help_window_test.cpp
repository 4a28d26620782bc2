#include "dialogs/codes/dialog_codes.h"
#include "drawing/looks.h"
#include "drawing/palette.h"
#include "editor/configgrid/frminterfaz.h"
#include "editor/documents/frmdesarrollo.h"
#include "editor/documents/frmdoc61.h"
#include "editor/plot/frmplot61.h"
#include "editor/sheet/frmtarea.h"
#include "editor/states/frmwizzard61.h"
#include "grid/page_layout.h"
#include "model/program/device_forms.h"
#include "model/program/instruction_codes.h"
#include "platform/text.h"
#include "platform/whole_file.h"
#include "shell/help_window.h"
#include "support/dialog_driver.h"
#include "support/printers.h"
#include "workbench/navigation.h"

#include <QDir>
#include <QLineEdit>
#include <QListWidget>
#include <QRegularExpression>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextTable>

#include <gmock/gmock.h>

static void loadPages() {
    Q_INIT_RESOURCE(shell);
}

namespace {

class Help : public testing::Test {
protected:
    static void SetUpTestSuite() { loadPages(); }

    TestWorkbench bench;
    Componentes62 &componentes = bench.workbench.componentes;
    HelpWindow window{componentes, nullptr};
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

TEST_F(Help, HasAPageForEveryWindowAndEveryDialog) {
    QList<int> contexts{frmInterfaz::helpPage,   frmWizzard61::helpPage,
                        frmDoc61::helpPage,      frmDoc61::assemblyHelpPage,
                        frmDesarrollo::helpPage, frmPlot61::terminalHelp,
                        frmTarea::helpPage};
    for (const DialogEntry &dialog : dialogCodes()) {
        EXPECT_NE(dialog.helpContext, 0) << dialog.code;
        contexts += dialog.helpContext;
    }
    for (const int context : contexts) {
        window.showPage(context);
        EXPECT_NE(title(), u"Primeros pasos"_s) << context;
    }
}

TEST_F(Help, EveryPageOfTheGridHasOneThatBearsItsName) {
    openSample(bench);
    for (const Paginaconfiguracion &layout : configurationPages()) {
        window.showPage(frmInterfaz::helpPageOf(layout.key));
        const QString name =
            projectTree(bench.workbench).Consultanodo(layout.key).caption; // if it is offered
        EXPECT_TRUE(title().startsWith(u"Página") && title().contains(name))
            << layout.key.toStdString() << ": " << title().toStdString();
    }
}

TEST_F(Help, EveryFormOfAnIconLeadsToAPageThatNamesIt) {
    openSample(bench);
    for (int device = Componentes62::favorites; device < Componentes62::devices; ++device) {
        const auto [group, icon] = std::div(device, Componentes62::devicesPerGroup);
        componentes.Grupo = group;
        for (const int key : hasForms(device) ? QList{1, 1, 1, 2, 2} : QList{1}) {
            if (icon >= componentes.Cantidad(group))
                break;
            switchForm(componentes, device, key);
            window.showPage(iconHelpContext(componentes, icon));
            EXPECT_TRUE(text.toPlainText().contains(deviceName(componentes, device))) << device;
        }
    }
}

TEST_F(Help, EveryBlockLeadsToAPageThatExplainsItAndItsOperands) {
    openSample(bench);
    const QList<int> contexts = instructionCodes().values();
    for (const int context : QSet(contexts.begin(), contexts.end())) {
        SCOPED_TRACE(context);
        window.showPage(context);
        EXPECT_TRUE(text.document()->firstBlock().next().text().endsWith(u'.'));
        const QList<QTextFrame *> tables = text.document()->rootFrame()->childFrames();
        EXPECT_FALSE(tables.isEmpty());
        for (const QTextFrame *frame : tables) {
            const auto &operands = dynamic_cast<const QTextTable &>(*frame);
            for (int row = 1; row < operands.rows(); ++row)
                for (const int column : {0, 1}) // what it is for, and what it is
                    EXPECT_NE(operands.cellAt(row, column).firstCursorPosition().block().text(),
                              QString());
        }
    }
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
