#include "platform/serial_port.h"
#include "support/printers.h"
#include "widgets/device_manager.h"

#include <QFile>
#include <QTemporaryDir>
#include <QTreeWidget>

#include <gtest/gtest.h>

namespace {

TEST(DeviceManager, ListsThePortsThatAreThere) {
    const QTemporaryDir folder;
    SerialPorts ports;
    for (int number = 1; number <= SerialPorts::count; ++number)
        ports.setDevice(number, folder.filePath(u"port%1"_s.arg(number)));
    for (const int number : {3, 20})
        EXPECT_TRUE(QFile(ports.device(number)).open(QIODevice::WriteOnly));

    const DeviceManager window(ports, nullptr);
    const auto &list = *window.findChild<QTreeWidget *>(u"Puertos"_s);
    ASSERT_EQ(list.topLevelItemCount(), 2);
    EXPECT_EQ(list.topLevelItem(0)->text(0), u"3"_s);
    EXPECT_EQ(list.topLevelItem(1)->text(1), ports.device(20));
}

} // namespace
