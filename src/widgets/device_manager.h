#pragma once

#include <QDialog>
#include <QTimer>

class QTreeWidget;
class SerialPorts;

/// The serial ports that this computer has now, with the numbers by which the program knows them.
/// What is plugged in or pulled out shows at once.
class DeviceManager : public QDialog {
    Q_OBJECT
public:
    DeviceManager(const SerialPorts &ports, QWidget *parent);

private:
    void showPorts();

    const SerialPorts &m_ports;
    QTreeWidget *m_list;
    QTimer m_look;
};

/// Shows the ports and waits until the user closes the window.
void Abreadministrador(const SerialPorts &ports, QWidget *parent);
