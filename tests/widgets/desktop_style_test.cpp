#include "platform/text.h"

#include <QCheckBox>
#include <QMenu>
#include <QRadioButton>

#include <gtest/gtest.h>

namespace {

/// Of the widget's left edge, by how much it is lighter than the window.
int lightestEdge(QWidget &widget) {
    constexpr int edge = 4;
    const QColor ground(0x323232);
    widget.setPalette(QPalette(ground));
    const QImage picture = widget.grab().toImage();
    int lightest = 0;
    for (int x = 0; x < edge; ++x)
        lightest = std::max(lightest, picture.pixelColor(x, picture.height() / 2).lightness());
    return lightest - ground.lightness();
}

TEST(DesktopStyle, OutlinesWhatWouldVanishInADarkTheme) {
    constexpr int visible = 30;
    QCheckBox box;
    QRadioButton option;
    QMenu menu;
    menu.addAction(u"Abrir"_s);
    EXPECT_GT(lightestEdge(box), visible);
    EXPECT_GT(lightestEdge(option), visible);
    EXPECT_GT(lightestEdge(menu), visible);
}

} // namespace
