#include "shell/import_window.h"
#include "support/printers.h"

#include <QKeyEvent>
#include <QPushButton>
#include <QTreeWidget>

#include <gtest/gtest.h>

namespace {

using Kind = ImportRow::Kind;

TEST(ImportWindow, ClicksAndKeysChangeWhatHappensToAPart) {
    Import import;
    import.rows = {{.kind = Kind::Group, .text = u"CONFIGURACION   ."_s},
                   {.kind = Kind::Configuration, .text = u"461F-EVENTOS"_s},
                   {.kind = Kind::Separator, .text = u"----------"_s},
                   {.kind = Kind::Task,
                    .text = u"002T_PESAR"_s }};
    ImportWindow window(import, nullptr);
    auto &list = *window.findChild<QTreeWidget *>(u"Gridcfg"_s);
    auto &accept = *window.findChild<QPushButton *>(u"Commandimportar"_s);
    const auto modes = [&] {
        QStringList shown;
        for (int row = 0; row < list.topLevelItemCount(); ++row)
            shown.append(list.topLevelItem(row)->text(0));
        return shown;
    };
    EXPECT_FALSE(accept.isEnabled());

    emit list.itemClicked(list.topLevelItem(0), 0);
    EXPECT_EQ(modes(), QStringList({u"Reemplaza"_s, u"Reemplaza"_s, {}, {}}));

    list.setCurrentItem(list.topLevelItem(3));
    for (const QString &mode : {u"Reemplaza"_s, u"Adiciona"_s}) {
        QKeyEvent space(QEvent::KeyPress, Qt::Key_Space, Qt::NoModifier);
        QCoreApplication::sendEvent(&list, &space);
        EXPECT_EQ(modes().last(), mode);
    }
    EXPECT_EQ(import.rows[3].mode, ImportMode::Adiciona);
    EXPECT_TRUE(accept.isEnabled());
}

} // namespace
