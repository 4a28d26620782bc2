#include "platform/text.h"
#include "shell/frmsplash61.h"
#include "support/printers.h"

#include <QKeyEvent>
#include <QLabel>

#include <gtest/gtest.h>

namespace {

TEST(Splash, NamesTheCompanyAndClosesAtAKeyOrAClick) {
    frmSplash61 splash(u"Taller Ana"_s);
    const auto text = [&](const QString &name) { return splash.findChild<QLabel *>(name)->text(); };
    EXPECT_EQ(text(u"lblLicenseTo"_s), u"Instalado en:   Taller Ana"_s);
    EXPECT_EQ(text(u"lblVersion"_s), u"Versión   2.04.06"_s);

    QKeyEvent key(QEvent::KeyPress, Qt::Key_A, Qt::NoModifier);
    QMouseEvent click(QEvent::MouseButtonPress, QPointF(9, 9), QPointF(9, 9), Qt::LeftButton,
                      Qt::LeftButton, Qt::NoModifier);
    for (QEvent *event : {static_cast<QEvent *>(&key), static_cast<QEvent *>(&click)}) {
        splash.show();
        QCoreApplication::sendEvent(&splash, event);
        EXPECT_FALSE(splash.isVisible());
    }
}

} // namespace
