/*
 * Steps a turn timer through a whole turn while the game clock is stopped, and checks the shown
 * seconds, the warning and the end. Time moves with Application::Step, but the timer notices it
 * only in Tick, so each step needs both.
 */
#include "engine/host/Application.h"
#include "game/battle/GameplayTurnTimer.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace KV;

namespace
{

TEST(GameplayTurnTimerTests, CountsDownInRealTime)
{
    Application application;
    Clock::Current().SetScale(0); // the game stands still
    GameplayTurnTimer timer;
    int expired = 0;
    const Subscription subscription = timer.Expired.Subscribe([&] {
        expired++;
        // The timer must already be inactive when listeners hear of the end.
        EXPECT_FALSE(timer.Active().Value());
    });
    timer.Start(30, 5, true);
    EXPECT_EQ(timer.Seconds().Value(), 30);

    const struct
    {
        double Wait;
        int Seconds;
        // Seconds are rounded up: after 0.5 of 30, 29.5 are left and 30 is shown. The warning
        // begins at exactly 5 left.
        bool IsWarning;
    } steps[] = {{0.5, 30, false}, {0.5, 29, false}, {24, 5, true}, {0.8, 5, true}, {3.9, 1, true}};

    for (const auto& [wait, seconds, isWarning] : steps)
    {
        application.Step(wait);
        timer.Tick();
        EXPECT_EQ(timer.Seconds().Value(), seconds);
        EXPECT_EQ(timer.Warning().Value(), isWarning);
    }
    // 29.7 seconds have passed, so 0.3 / 30 = 0.01 is left.
    EXPECT_NEAR(timer.Progress().Value(), 0.01f, 1e-5f);
    application.Step(0.3);
    timer.Tick();
    // The second tick after the end must not tell it again.
    timer.Tick();
    EXPECT_EQ(expired, 1);
    EXPECT_EQ(timer.Seconds().Value(), 0);
    EXPECT_TRUE(timer.IsPlayerTurn().Value());

    timer.Start(1, 0, false);
    // A stopped timer must not expire, however late the next tick comes.
    timer.Stop();
    application.Step(2);
    timer.Tick();
    EXPECT_EQ(expired, 1);
}

} // namespace
