#include "platform/busy.h"
#include "platform/deferred_event.h"

#include <QEventLoop>

#include <gtest/gtest.h>

namespace {

using namespace std::chrono_literals;

void letTimersRun() {
    QEventLoop loop;
    QTimer::singleShot(30ms, &loop, &QEventLoop::quit);
    loop.exec();
}

TEST(DeferredEvent, TheLastRequestRunsOnceWhenNoLongCommandDoes) {
    Busy busy;
    DeferredEvent event(busy);
    std::string ran;
    event.Lanzaeventos(1ms, [&] { ran += "replaced"; });
    event.Lanzaeventos(1ms, [&] { ran += "last"; });
    event.Lanzaeventos(0ms, [&] { ran += "without delay"; });
    {
        const Busy::Scope build = busy.begin();
        letTimersRun();
        EXPECT_EQ(ran, "");
    }
    letTimersRun();
    EXPECT_EQ(ran, "last");
}

} // namespace
