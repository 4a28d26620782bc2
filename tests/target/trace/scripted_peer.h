#pragma once

#include "support/printers.h"
#include "support/pseudo_terminal.h"
#include "target/programmer/bytes.h"
#include "target/programmer/grabacion61.h"
#include "workbench/workbench.h"

#include <QThread>

#include <gmock/gmock.h>

/// A device at port 1 whose answers the test gives. The link waits in a time of its own.
class ScriptedPeer {
public:
    explicit ScriptedPeer(Workbench &workbench) : m_link(*workbench.programmer) {
        workbench.ports.setDevice(1, line->device());
        workbench.open.sistema.set(cell::dedicatedPort, u"0"_s);
        m_link.timer = std::make_unique<PeerTimer>(*this);
    }
    ~ScriptedPeer() { m_link.timer = std::make_unique<Timer1>(); }

    void runFor(Timer1::Time time, const std::function<void()> &step) {
        for (const Timer1::Time end = m_now + time; m_now < end; step())
            pass();
    }

    std::optional<PseudoTerminal> line{std::in_place};
    std::function<QByteArray(const QString &heard)> answer = [](auto) { return QByteArray(); };
    QStringList heard; ///< "43 00 04"

private:
    struct PeerTimer : Timer1 {
        explicit PeerTimer(ScriptedPeer &ofPeer) : peer(ofPeer) {}
        Time now() const override { return peer.m_now; }
        void pass() override { peer.pass(); }
        ScriptedPeer &peer;
    };

    void pass() {
        m_now += std::chrono::milliseconds(5);
        const QByteArray bytes = line ? line->received() : QByteArray();
        if (bytes.isEmpty())
            return;
        heard += listedBytes(bytes);
        const QByteArray reply = answer(heard.last());
        line->send(reply);
        // The system hands bytes on in its own time.
        SerialPort &port = m_link.context.port;
        for (int wait = 0; wait < 20'000 && port.isOpen() && port.bytesWaiting() < reply.size();
             ++wait)
            QThread::usleep(500);
    }

    Grabacion61 &m_link;
    Timer1::Time m_now{};
};
