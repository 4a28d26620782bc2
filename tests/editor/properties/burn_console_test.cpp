#include "editor/properties/burn_console.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/sample_target.h"
#include "workbench/burn_commands.h"

#include <QPlainTextEdit>
#include <QPushButton>
#include <QTest>

TEST(BurnConsole, StopsABurnAndStaysToTellOfIt) {
    SampleTarget t(Road::Direct);
    t.target.installBootloader();
    BurnConsole console(t.workbench, nullptr);
    const auto button = [&](int index) {
        return console.findChild<QPushButton *>(u"Comandoprog_%1"_s.arg(index));
    };
    const auto *text = console.findChild<QPlainTextEdit *>(u"Textoprog"_s);

    t.bench.prompts.reply(Prompts::Answer::Yes);
    t.target.meanwhile = [&] {
        if (t.chip.flash().erases() == 0 || !t.bench.prompts.asked.isEmpty())
            return;
        EXPECT_FALSE(button(0)->isEnabled() || button(1)->isEnabled() || button(2)->isEnabled());
        EXPECT_TRUE(button(3)->isEnabled());
        console.close();
    };
    Quemar(t.workbench);
    EXPECT_TRUE(console.isVisible());
    EXPECT_TRUE(text->toPlainText().endsWith(burnText::leftEmpty));
    EXPECT_FALSE(button(3)->isEnabled());

    button(1)->click();
    EXPECT_TRUE(text->toPlainText().endsWith(burnText::burned));
    Quemadatos(t.workbench);
    EXPECT_FALSE(console.isVisible()) << "it closes after a success";

    Dialogomcu(t.workbench);
    EXPECT_TRUE(console.isModal());
    EXPECT_EQ(button(1)->text(), u"Probar");
    EXPECT_FALSE(button(2)->isVisible());
    QTest::keyClick(&console, Qt::Key_Escape);
    EXPECT_FALSE(console.isVisible());
}

TEST(BurnConsole, TestsTheMonitorOfABlankChip) {
    SampleTarget t(Road::Monitor);
    t.target.wireForMonitor();
    BurnConsole console(t.workbench, nullptr);
    Dialogomcu(t.workbench);
    for (auto *button : console.findChildren<QPushButton *>())
        if (button->text() == u"Probar")
            button->click();
    EXPECT_TRUE(console.findChild<QPlainTextEdit *>(u"Textoprog"_s)
                    ->toPlainText()
                    .endsWith(burnText::monitorAnswers));
    EXPECT_EQ(t.chip.flash().operations(), 0);
    EXPECT_EQ(t.workbench.servicios.portOwner(), PortOwner::Nobody);
}
