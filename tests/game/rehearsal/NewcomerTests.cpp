#include "game/levels/LevelsDataManager.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/tutorials/TutorialController.h"
#include "game/tutorials/controls/ControlsRegistry.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>
#include <set>

using namespace KV;

namespace
{

/// He knows nothing, and only does what the hand shows him.
TEST(Newcomer, LearnsEverythingWithinAFewBattles)
{
    PlayedGame game;
    game.IsNewcomer = true;
    game.BeginAndLoad();
    std::multiset<std::string> touches;
    CampaignWay way(Application::Current().ExitToken(), [&](std::string_view stage) {
        if (ControlsRegistry::Current().Find(stage)) touches.emplace(stage);
    });
    const auto& tutorials = game.Get<TutorialController>();
    const auto hasLearnt = [&](const TutorialData& tutorial) { return tutorials.IsTutorialCompleted(tutorial.Id); };
    const auto& lessons = game.Get<TutorialsConfig>().Tutorials;
    while (!std::ranges::all_of(lessons, hasLearnt))
    {
        ASSERT_LT(game.Get<LevelsDataManager>().CompletedCount().Value(), 6);
        game.application.Finish(way.PlayLevelAsync());
    }
    const std::multiset<std::string> expected{
        "MainMenu/Hangar",   "Hangar/UpgradeSoft", "Hangar/Slot/1", "Hangar/Projectile/Volley",
        "Hangar/Equip",      "Button_MoveForward", "MainMenu/Ammo", "Ammo/Projectile/Shell",
        "AmmoPopup/Upgrade", "AmmoPopup/Close",    "Weapon_Volley"};
    EXPECT_EQ(touches, expected);
}

} // namespace
