#pragma once

#include <QObject>
#include <QTimer>

class Grabacion61;

/// The serial terminal: bytes in and out, without a protocol. It lets go of the port when it goes
/// away.
class Terminal : public QObject {
    Q_OBJECT
public:
    explicit Terminal(Grabacion61 &link);
    ~Terminal() override;

    /// Starts to receive on the open port, with the stored settings.
    void Terminalserial();
    void step();
    void send(const QByteArray &bytes);

signals:
    void received(const QString &text); ///< in the view of the options

private:
    bool listen();
    void fail();

    Grabacion61 &m_link;
    QTimer m_steps;
};
