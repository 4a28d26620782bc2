#include "widgets/device_manager.h"

#include "platform/numbers.h"
#include "platform/paths.h"
#include "platform/serial_port.h"
#include "widgets/twips.h"
#include "widgets/window_size.h"

#include <QDialogButtonBox>
#include <QFileInfo>
#include <QPushButton>
#include <QSerialPortInfo>
#include <QTreeWidget>
#include <QVBoxLayout>

DeviceManager::DeviceManager(const SerialPorts &ports, QWidget *parent)
    : QDialog(parent), m_ports(ports), m_list(new QTreeWidget) {
    setObjectName(u"Administrador"_s);
    setWindowTitle(u"Puertos Seriales"_s);
    m_list->setObjectName(u"Puertos"_s);
    m_list->setAccessibleName(windowTitle());
    m_list->setHeaderLabels({u"Puerto"_s, u"Dispositivo"_s, u"Descripción"_s});
    m_list->setRootIsDecorated(false);

    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Close);
    buttons->button(QDialogButtonBox::Close)->setText(u"Cerrar"_s);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto *column = new QVBoxLayout(this);
    column->addWidget(m_list);
    column->addWidget(buttons);
    constexpr int width = 7500, height = 4500;
    resizeOnScreen(*this, {pixels(width), pixels(height)});

    constexpr int interval = 1000; // milliseconds
    connect(&m_look, &QTimer::timeout, this, &DeviceManager::showPorts);
    m_look.start(interval);
    showPorts();
}

void DeviceManager::showPorts() {
    QHash<QString, QString> descriptions;
    for (const QSerialPortInfo &port : QSerialPortInfo::availablePorts())
        descriptions.insert(port.portName(), port.description());
    QList<QStringList> rows;
    for (int number = 1; number <= SerialPorts::count; ++number) {
        const QString device = m_ports.device(number), name = fileNameOf(device);
        if (descriptions.contains(name) || QFileInfo::exists(device))
            rows.append({decimal(number), device, descriptions.value(name)});
    }
    // The selection stays as long as nothing changes.
    QList<QStringList> shown;
    for (int row = 0; row < m_list->topLevelItemCount(); ++row) {
        const QTreeWidgetItem *item = m_list->topLevelItem(row);
        shown.append({item->text(0), item->text(1), item->text(2)});
    }
    if (rows == shown)
        return;
    m_list->clear();
    for (const QStringList &row : rows)
        new QTreeWidgetItem(m_list, row);
}

void Abreadministrador(const SerialPorts &ports, QWidget *parent) {
    DeviceManager(ports, parent).exec();
}
