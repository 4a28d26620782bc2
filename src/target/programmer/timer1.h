#pragma once

#include <chrono>

/// The time in which the link waits. Tests put the time of a simulated chip in its place.
class Timer1 {
public:
    using Time = std::chrono::microseconds;

    virtual ~Timer1() = default;
    virtual Time now() const;
    /// Lets a fraction of a millisecond go by, and serves the windows meanwhile.
    virtual void pass();

    /// False for a short wait in the middle of an event, which no other must overtake.
    bool servesWindows = true;
};
