#pragma once

#include "build/resources/serial_traffic.h"
#include "build/resources/service_plan.h"

/// How long the serial port waits, and for what: Silence, SilenceApart, WatchesLine, SentSilence,
/// Turnaround, LoanTurns and PauseTurns of planSerialPort(). A character takes so many seconds.
void planSerialTimes(ServicePlan &plan, const SerialTraffic &traffic, double characterTime);
