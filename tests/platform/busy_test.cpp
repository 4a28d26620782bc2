#include "platform/busy.h"

#include <QElapsedTimer>
#include <QThread>
#include <QTimer>

#include <gmock/gmock.h>
#include <memory>
#include <optional>

namespace {

using testing::ElementsAre;

void waitForNextRepaint() {
    QThread::msleep(31);
}

TEST(Busy, OneCommandAtATime) {
    Busy busy;
    std::vector<bool> told;
    QObject::connect(&busy, &Busy::changed, [&](bool held) { told.push_back(held); });
    {
        Busy::Scope build = busy.begin();
        ASSERT_TRUE(build);
        {
            const Busy::Scope burn = busy.begin();
            EXPECT_FALSE(burn);
        }
        EXPECT_TRUE(busy.held()) << "what was refused releases nothing";
        const Busy::Scope movedOn = std::move(build);
        EXPECT_TRUE(movedOn);
    }
    EXPECT_FALSE(busy.held());
    EXPECT_THAT(told, ElementsAre(true, false));
    EXPECT_TRUE(busy.begin());
}

TEST(Busy, RepaintsNowAndThenAndOnlyWhileHeld) {
    Busy busy;
    int told = 0, repaints = 0;
    QObject::connect(&busy, &Busy::progressed, [&] {
        ++told;
        QTimer::singleShot(0, &busy, [&] { ++repaints; });
    });
    busy.progress(1, 2);
    EXPECT_EQ(told, 0);

    QElapsedTimer time;
    time.start();
    const Busy::Scope scope = busy.begin();
    while (told < 3)
        busy.progress(1, 2);
    EXPECT_LE(told, time.elapsed() / 30);
    EXPECT_EQ(repaints, told);
}

TEST(Busy, ProgressAskedForDuringARepaintDoesNotRepaintAgain) {
    Busy busy;
    int depth = 0, deepest = 0;
    QObject::connect(&busy, &Busy::progressed, [&] {
        deepest = std::max(deepest, ++depth);
        waitForNextRepaint();
        if (depth < 5)
            busy.progress(1, 2);
        --depth;
    });
    const Busy::Scope scope = busy.begin();
    waitForNextRepaint();
    busy.progress(1, 2);
    EXPECT_EQ(deepest, 1);
}

TEST(Busy, ACommandThatStartsWhenAnotherEndsIsTheLastThingEveryoneHears) {
    Busy busy;
    std::optional<Busy::Scope> first = busy.begin(), next;
    bool lastTold = true;
    QObject::connect(
        &busy, &Busy::changed, &busy, [&] { next.emplace(busy.begin()); },
        Qt::SingleShotConnection);
    QObject::connect(&busy, &Busy::changed, [&](bool held) { lastTold = held; });
    first.reset();
    EXPECT_TRUE(busy.held());
    EXPECT_TRUE(lastTold);
}

TEST(Busy, MayGoAwayBeforeTheCommandEnds) {
    auto busy = std::make_unique<Busy>();
    const Busy::Scope scope = busy->begin();
    busy.reset();
    EXPECT_FALSE(scope);

    busy = std::make_unique<Busy>();
    QObject::connect(busy.get(), &Busy::progressed, [&] { busy.reset(); });
    const Busy::Scope repainting = busy->begin();
    waitForNextRepaint();
    busy->progress(1, 2);
    EXPECT_FALSE(repainting);

    busy = std::make_unique<Busy>();
    QObject::connect(busy.get(), &Busy::changed, [&] { busy.reset(); });
    EXPECT_FALSE(busy->begin());
}

} // namespace
