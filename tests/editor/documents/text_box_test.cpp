#include "editor/documents/text_box.h"
#include "platform/text.h"

#include <QApplication>
#include <QClipboard>
#include <QMimeData>
#include <QTest>

#include <gtest/gtest.h>

/// Nobody has copied anything since the desktop has started.
TEST(TextBox, TakesNothingFromAnEmptyClipboard) {
    QApplication::clipboard()->setMimeData(new QMimeData);
    TextBox box;
    box.setContent(RichText(u"\tNOP"_s), {.kind = Document::Kind::Code});
    QTest::keyClick(box.currentWidget(), Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(box.text(), u"\tNOP");
}
