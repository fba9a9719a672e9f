/*
 * Plays the whole game through its services and checks what has to survive a change: coins over a
 * crash, the loader over a level that vanished, a picture over a visit to another scene.
 * PlayedGame drives the time, with Play for a number of seconds and Finish until a task is done,
 * so a test can interrupt a load at a chosen moment. Several checks compare with a count or
 * picture taken before, which is why the order of those lines matters.
 */
#include "engine/async/Combine.h"
#include "engine/audio/Sounds.h"
#include "engine/data/Assets.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/TweenAnimation.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/inventory/InventoryItemContent.h"
#include "game/core/inventory/InventoryItemRequirement.h"
#include "game/core/inventory/ItemViewModel.h"
#include "game/core/requirements/RequirementsExecutor.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/scenes/ScenesManager.h"
#include "game/levels/GameResultScreen.h"
#include "game/levels/ILevelSetupProvider.h"
#include "game/levels/LevelLoader.h"
#include "partners/MoravelSdk.h"
#include "tests/game/app/PlayedGame.h"

#include <algorithm>
#include <boost/json.hpp>
#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

constexpr ItemType Soft = ItemType::SoftCurrency;

int Balance()
{
    // Get is called on the class and not on a game, so this and the helpers below need a
    // PlayedGame that has begun.
    return PlayedGame::Get<InventoryStorage>().GetItemData(Soft).Quantity.Value();
}

RequirementResult Pay(int coins)
{
    const auto price = std::make_shared<InventoryItemRequirement>();
    price->Value = {Soft, coins};
    return PlayedGame::Get<RequirementsExecutor>().ExecuteAsync(price, "test_shop", {}).Result();
}

/// Coins fly to the counter, which climbs with each that lands.
void Receive(int coins)
{
    const auto counter = PlayedGame::Get<ItemViewModelFactory>().Create(Soft);
    counter->Enable();
    const int before = Balance();
    // Reserved before the coins are booked, so that the counter holds them back while the balance
    // has them at once. From 100 with 30 coins it shows 100, 110, 120 and 130; multiples of 3 keep
    // the division exact.
    const auto flying = counter->ReserveQuantity(coins);
    PlayedGame::Get<IGameContentHandler>().Process(InventoryItemContent(Soft, coins), "battle_reward");
    EXPECT_EQ(Balance(), before + coins);
    for (int landed = 0; landed <= 3; landed++)
    {
        flying->SetProgress(static_cast<float>(landed) / 3);
        EXPECT_EQ(counter->Quantity.Value(), before + coins * landed / 3);
    }
    counter->Disable();
}

/// What the publisher was told of them.
std::string ReportedCoins()
{
    std::string story;
    for (const std::string& line : Partners::MoravelSdk::Current().RecentReports())
    {
        const boost::json::object report = boost::json::parse(line).as_object();
        const std::string name(report.at("Name").as_string());
        if (name.starts_with("Soft"))
            story += fmt::format("{} {} {}, ", name, report.at("Amount").as_int64(),
                                 std::string(report.at("Place").as_string()));
    }
    return story;
}

TEST(Game, KeepsWhatThePlayerEarnsAndPays)
{
    PlayedGame game;
    game.BeginAndLoad();
    const int start = Balance();
    Receive(30);
    // The player starts with 100 coins, so 130 pay for the first purchase and the 30 left over
    // can't pay for the second. The refused one takes nothing and is not reported.
    EXPECT_EQ(Pay(start), RequirementResult::Succeeded);
    EXPECT_EQ(Pay(start), RequirementResult::InsufficientResources);
    EXPECT_EQ(Balance(), 30);
    game.Get<PersistenceManager>().Save();
    // Earned after the save, so these 9 are reported but lost with the crash: 39 become 30 again.
    Receive(9);
    EXPECT_EQ(ReportedCoins(), "SoftIncome 30 battle_reward, SoftOutcome 100 test_shop, SoftIncome 9 battle_reward, ");
    game.KillAndRestart();
    EXPECT_EQ(Balance(), 30);
}

TEST(Game, PutsALevelInThePlaceOfAParkedOne)
{
    PlayedGame game;
    game.BeginAndLoad();
    auto& loader = game.Get<LevelLoader>();
    const Scene first = loader.GetScene();
    const std::size_t scenes = Scenes::Current().All().size();
    game.Get<ScenesManager>().DeactivateScene(first);

    std::vector<float> bar;
    const ResolvedLevelSetup setup = game.Get<ILevelSetupProvider>().ResolveLevelSetup();
    const Task<bool> loading = loader.TryLoadLevelAsync(setup, [&](float value) { bar.push_back(value); });
    // The first load is still under way, so a second one is refused at once with false.
    EXPECT_FALSE(loader.TryLoadLevelAsync(setup).Result()) << "one at a time";
    EXPECT_TRUE(game.application.Finish(loading));
    EXPECT_FALSE(first.IsValid());
    EXPECT_EQ(Scenes::Current().Active(), loader.GetScene());
    EXPECT_EQ(Scenes::Current().All().size(), scenes);
    EXPECT_TRUE(std::ranges::is_sorted(bar));
    EXPECT_EQ(bar.back(), 1);

    EXPECT_TRUE(game.application.Finish(loader.TryUnloadCurrentLevelAsync()));
    EXPECT_FALSE(loader.GetScene().IsValid());
}

TEST(Game, LoadsALevelAfterOneThatWasTakenAwayMeanwhile)
{
    for (const bool isThere : {false, true})
    {
        PlayedGame game;
        game.Begin();
        auto& loader = game.Get<LevelLoader>();
        // Goes on until there is a level scene in the wanted state: still loading in the first
        // round, loaded in the second. It is then unloaded past the loader, which has to cope with
        // that.
        while (!loader.GetScene().IsValid() || loader.GetScene().IsLoaded() != isThere)
            game.Play(0.01);
        game.application.Finish(Scenes::Current().Unload(loader.GetScene()));
        game.Play(1);
        EXPECT_FALSE(game.IsLoaded());
        const ResolvedLevelSetup setup = game.Get<ILevelSetupProvider>().ResolveLevelSetup();
        EXPECT_TRUE(game.application.Finish(loader.TryLoadLevelAsync(setup)));
    }
}

TEST(Game, LeavesNothingOfALevelThatIsUnloadedWhileItComes)
{
    for (const double moment : {0.0, 0.05, 0.1})
    {
        PlayedGame game;
        game.BeginAndLoad();
        auto& loader = game.Get<LevelLoader>();
        const ResolvedLevelSetup setup = game.Get<ILevelSetupProvider>().ResolveLevelSetup();
        game.application.Finish(loader.TryUnloadCurrentLevelAsync());
        // Counted with no level loaded, which is the state that the broken-off load has to return
        // to.
        const std::size_t scenes = Scenes::Current().All().size();

        const Task<bool> loading = loader.TryLoadLevelAsync(setup);
        game.Play(moment);
        EXPECT_TRUE(game.application.Finish(loader.TryUnloadCurrentLevelAsync()));
        EXPECT_FALSE(game.application.Finish(loading));
        EXPECT_EQ(Scenes::Current().All().size(), scenes) << "after " << moment << " s";
        EXPECT_TRUE(game.application.Finish(loader.TryLoadLevelAsync(setup)));
    }
}

TEST(Game, CanBeLeftWhileALevelChanges)
{
    for (const double moment : {0.0, 0.1, 0.4})
    {
        // Counted before the game exists. It lives on the heap so that it can be destroyed in the
        // middle of the load, whose task nobody waits for.
        const int living = Living::Count();
        auto game = std::make_unique<PlayedGame>();
        game->BeginAndLoad();
        Forget(game->Get<LevelLoader>().TryLoadLevelAsync(game->Get<ILevelSetupProvider>().ResolveLevelSetup()));
        game->Play(moment);
        game.reset();
        EXPECT_EQ(Living::Count(), living) << "something is left after " << moment << " s";
    }
}

TEST(Game, StartsNoBattleInALevelThatHasGone)
{
    PlayedGame game;
    game.BeginAndLoad();
    const auto start = game.WaitFor<StartGameplayScreen>();
    game.Play(2);
    // Without this, the check at the end would also pass for a screen that could never start a
    // battle.
    ASSERT_TRUE(start->StartGameplay.CanExecute().Value());
    game.application.Finish(Scenes::Current().Unload(game.Get<LevelLoader>().GetScene()));
    EXPECT_FALSE(start->StartGameplay.CanExecute().Value());
}

TEST(Game, PlaysTheMusicOfTheMenusForWhoeverLooksAtAResultForLong)
{
    PlayedGame game;
    game.BeginAndLoad();
    AudioMixer& mixer = *Sounds::Current().Mixer;
    // What is heard from here on comes through the music channel, the jingle too.
    mixer.Sounds.Decibels = mixer.Ui.Decibels = AudioMixer::Silence;
    auto& rewards = game.Get<BattleRewardsService>();
    for (const bool isLeft : {true, false})
    {
        const auto result = game.Get<Scope>().Create<GameResultScreenViewModel>();
        result->Initialize(rewards.CompleteBattle(rewards.BeginBattle(), MatchOutcome::PlayerLost));
        Forget(game.Get<UIFrame>().Show<LoseGameScreen>(result));
        EXPECT_GT(game.Listen(3).Peak, 0.02f) << "the jingle";
        if (isLeft) Forget(game.Get<UIFrame>().Hide<LoseGameScreen>());
        game.Play(3);
        // Heard from the 6th to the 9th second after the screen was shown. If it was left after 3
        // seconds it is quiet by then, otherwise the music of the menus plays.
        EXPECT_EQ(game.Listen(3).Peak > 0.02f, !isLeft);
    }
}

/// What plays by itself begins anew when it wakes.
void StopMotions(const Scene& scene)
{
    for (TweenAnimation* motion : SceneUtils::GetAllComponents<TweenAnimation>(scene))
        motion->SetEnabled(false);
}

TEST(Game, ShowsALevelThatWasParkedAsItWas)
{
    PlayedGame game({{"display", "offscreen"}, {"size", "180x320"}});
    game.BeginAndLoad();
    // The last comparison allows not one different pixel, so whatever moves by itself has to stand
    // still in both pictures.
    Assets::Current().Load<Material>("Materials/Water")->Values.Set(ShaderId("_Waves"), 0.f);
    game.Play(2); // the vehicles come to rest
    const Scene level = game.Get<LevelLoader>().GetScene();
    StopMotions(level);
    const Picture before = CaptureFrame();

    auto& scenes = game.Get<ScenesManager>();
    const Scene hangar = Scenes::Current().Create("Hangar");
    scenes.DeactivateScene(level);
    game.application.Finish(scenes.ActivateSceneAsync(hangar));
    game.Play(0.1);
    // The picture has 180 x 320 = 57,600 pixels, so more than a sixth of them must differ: the
    // level is really out of sight.
    EXPECT_GT(CaptureFrame().CountDifferent(before), 10000);

    game.application.Finish(Scenes::Current().Unload(hangar));
    game.application.Finish(scenes.ActivateSceneAsync(level));
    game.Play(2);
    EXPECT_EQ(CaptureFrame().CountDifferent(before), 0);
}

} // namespace
