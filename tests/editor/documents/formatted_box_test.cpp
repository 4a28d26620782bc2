#include "editor/documents/formatted_box.h"
#include "platform/text.h"
#include "support/printers.h"

#include <QApplication>
#include <QClipboard>
#include <QMimeData>

#include <gtest/gtest.h>

namespace {

using Alignment = RichText::Paragraph::Alignment;

RichText everyLook() {
    RichText text(u"Título\r\n\r\nuno\tdos tres\r\n"_s);
    text.setStyle(0, 8, {.font = u"Una Que No Hay"_s, .halfPoints = 37, .bold = true});
    text.setStyle(10, 3, {.font = {}, .italic = true, .color = 0xFF0000, .background = 0xFFFF00});
    text.setStyle(14, 3, {.font = {}, .underline = true, .strike = true, .color = 0});
    text.setParagraph(0, {.alignment = Alignment::Center});
    text.setParagraph(2, {Alignment::Justified, 721, 100, -283});
    return text;
}

TEST(FormattedBox, GivesBackWhatItWasGivenAndWhatItCopies) {
    FormattedBox box({}, {}), other({}, {});
    box.setContent(everyLook());
    EXPECT_EQ(box.content().toRtf(), everyLook().toRtf());

    box.selectAll();
    box.copy();
    other.paste();
    EXPECT_EQ(other.content().toRtf(), everyLook().toRtf());

    box.setContent(RichText(u"llano"_s));
    box.undo();
    EXPECT_EQ(box.content().toRtf(), RichText(u"llano"_s).toRtf()) << "nothing of the text before";
}

TEST(FormattedBox, TakesOfAWebPageWhatCanBeStored) {
    auto *page = new QMimeData;
    page->setHtml(u"<p align=right><span style='font-size:20px;color:#00f'>azul</span><img src=x>"
                  u"</p><ol><li>uno<br>dos</ol><table><tr><td>a<td><b>b</b></table>"_s);
    QApplication::clipboard()->setMimeData(page);
    FormattedBox box({}, {});
    box.paste();
    const RichText pasted = box.content();
    EXPECT_EQ(pasted.text().trimmed(), u"azul\r\n1.\tuno\r\ndos\r\na\r\nb");
    EXPECT_EQ(pasted.runs().first().style,
              (RichText::Style{.font = {}, .halfPoints = 30, .color = 0x0000FF}));
    EXPECT_EQ(pasted.paragraphs().first().alignment, Alignment::Right);
}

} // namespace
