/*
 * Plays two seeded bot battles in a row and checks in each frame that the HUD agrees with the
 * battle. The watch outlives both battles and moves its subscriptions whenever another view model
 * is shown; its counters prove at the end that there was something to check.
 */
#include "engine/data/Assets.h"
#include "engine/ui/UIFrame.h"
#include "game/hud/GameplayScreen.h"
#include "game/rehearsal/BotBattle.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// Compares in each frame what the HUD says with what happens.
class HudWatch
{
public:
    void Look()
    {
        const auto* screen = PlayedGame::Get<UIFrame>().Find<GameplayScreen>();
        const auto shown = screen->IsVisible() ? screen->GetViewModel() : nullptr;
        // A hidden screen counts as null, so the watch lets go of a finished battle and counts the
        // next one anew.
        if (shown != hud) Follow(shown);
        if (!hud) return;
        const EntityStatusViewModel& player = *hud->PlayerStatus.Value();
        EXPECT_EQ(player.HealthPercents.Value() > 0, hud->PlayerStatus.Value()->IsAlive.Value());
        if (hud->ShowWeaponsSelector.Value())
            EXPECT_TRUE(hud->PlayerWeapons.Value()->Projectiles.begin() !=
                        hud->PlayerWeapons.Value()->Projectiles.end());
        // Counts frames in which the player may aim, not turns.
        if (hud->ShowAimControls.Value()) turns++;
    }

    int turns = 0, numbers = 0, praise = 0, battles = 0;

private:
    void Follow(std::shared_ptr<GameplayScreenViewModel> next)
    {
        hud = std::move(next);
        // Drops the handlers of the previous battle, so that none of its events are counted for
        // the next.
        subscriptions.clear();
        if (!hud) return;
        battles++;
        subscriptions.push_back(hud->DamageNumbers.Value()->SpawnRequested.Subscribe([this](const auto& number) {
            numbers++;
            EXPECT_GT(number->Value.Value(), 0);
        }));
        subscriptions.push_back(hud->Toasts.Value()->ShowStarted.Subscribe([this] {
            praise++;
            EXPECT_FALSE(hud->Toasts.Value()->Title.Value().IsEmpty());
        }));
    }

    std::shared_ptr<GameplayScreenViewModel> hud;
    // Declared after `hud`, so it is destroyed first and unsubscribes while the view model is
    // still held.
    std::vector<Subscription> subscriptions;
};

TEST(Hud, TellsWhatHappens)
{
    PlayedGame game;
    Random random(7);
    // Holds the seeded generator as the current one for the whole test, so the battles don't vary
    // with chance.
    const Subscription seed = Random::MakeCurrent(random);
    game.BeginAndLoad();
    const auto load = [](const char* name) { return Assets::Current().Load<BotDifficultyConfig>(name); };
    const BotBattlePlan plan{.Level = game.Get<LevelsConfig>().Configs.front(),
                             .Player = load("Configs/Opponents/Ace"),
                             .Opponents = {load("Configs/Opponents/Recruit")},
                             .Stage = 20};
    HudWatch watch;
    for (int i = 0; i < 2; i++)
        for (const Task<BotBattleReport> play = PlayBotBattleAsync(plan); !play.IsDone(); watch.Look())
            game.application.Step(1.0 / 50);
    EXPECT_EQ(watch.battles, 2);
    EXPECT_GT(watch.turns, 0);
    EXPECT_GT(watch.numbers, 0);
    EXPECT_GT(watch.praise, 0);
}

} // namespace
