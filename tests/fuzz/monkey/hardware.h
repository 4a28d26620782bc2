#pragma once

#include "target/programmer/test_target.h"

#include <QRandomGenerator>

/// A test chip at port 1, and what can happen to its cable.
class Hardware {
public:
    Hardware(Workbench &workbench, QRandomGenerator &random);

    /// Connects the chip by any road, and sets the open program up for that road and for tracing.
    /// The chip runs it, or is blank for monitor mode. False: it does not build.
    bool connect();
    /// Damages what is on the line, or pulls the plug.
    void meddle();
    void mend() { m_target.mendCable(); }
    /// The chip's time is the link's. It passes by itself only while the link waits.
    void run();

    /// Called now and then in those waits of the link in which the user can click.
    std::function<void()> whileLinkWaits;

private:
    void chooseTracedVariables(Road road);

    Workbench &m_workbench;
    QRandomGenerator &m_random;
    TestTarget m_target;
};
