/*
 * Follows the start of the game from the load screen to the first level, and what becomes of it
 * when the publisher is silent, a level is missing, a part throws or the player leaves. Small
 * parts that do nothing are registered beside the game's own, to make the order of loading visible
 * in the log. The configuration of the levels is shared with the running game, so a test can spoil
 * it after Begin and before time passes.
 */
#include "engine/audio/Sounds.h"
#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "engine/scene/Scenes.h"
#include "game/app/RegistrationOrder.h"
#include "game/core/requirements/RequirementExecutor.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/levels/LevelsConfig.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "partners/MoravelSdk.h"
#include "tests/game/app/PlayedGame.h"

#include <algorithm>
#include <chrono>
#include <gtest/gtest.h>
#include <thread>

using namespace KV;

namespace
{

bool IsHeard()
{
    return Sounds::Current().ListenerVolume == 1;
}

// A reference to the loaded asset itself: an id changed here is the one the start will ask for.
LevelsConfig& Levels()
{
    return *Assets::Current().Load<LevelsConfig>("Configs/Levels");
}

/// Takes part in the start with nothing but its name.
template <EntryPointLoadStage When, int Rank, bool Fails = false>
class Part : public IGameEntryPointLoadable
{
public:
    // Orders the parts within one stage, lower first: Early with -1 comes before Late with 200.
    int Priority() const override { return Rank; }

    EntryPointLoadStage Stage() const override { return When; }

    Task<> OnEntryPointLoading() override
    {
        // Thrown by the call itself, before there is a task.
        if (Fails) throw InvalidOperationError("This part is broken.");
        return {};
    }
};

struct Late : Part<EntryPointLoadStage::AfterSaveLoad, 200>
{};

struct Early : Part<EntryPointLoadStage::AfterSaveLoad, -1>
{};

struct First : Part<EntryPointLoadStage::Prepare, 5>
{};

struct Last : Part<EntryPointLoadStage::BeforeGame, 0>
{};

struct Broken : Part<EntryPointLoadStage::BeforeLevelLoad, 0, true>
{};

template <class... Parts>
void Add(Builder& builder)
{
    // The names of the new parts go to the end of the list, in the order of the template
    // arguments. The order of loading must therefore come from stage and priority.
    std::vector<std::string_view> names(RegistrationOrder().begin(), RegistrationOrder().end());
    (names.push_back(KeyOf<Parts>.ShortName()), ...);
    builder.Order(names);
    (builder.Add<Parts>().template As<IGameEntryPointLoadable>(), ...);
}

void ExpectNoComplaints(const PlayedGame& game)
{
    for (const LogEntry& entry : game.log.Entries())
        EXPECT_LT(entry.Level, LogLevel::Warning) << entry.Text;
}

/// The save would overrule what came before it.
TEST(Start, LetsScriptsBeginWhenTheGameIsThere)
{
    PlayedGame game({{"run", "Player/PlayerLevel=6"}});
    game.BeginAndLoad();
    game.Play(0.1);
    EXPECT_EQ(game.Get<PlayerProgressionDataManager>().Level(), 6);
}

TEST(Start, ShowsAMovingBarAndThenTheFirstLevel)
{
    PlayedGame game;
    game.Begin();
    game.Play(0.2);
    EXPECT_TRUE(game.LoadScreen()->IsVisible());
    EXPECT_FALSE(IsHeard());

    game.Play(3);
    EXPECT_TRUE(game.IsLoaded());
    EXPECT_TRUE(IsHeard());
    // There is no load screen any more once the game is loaded, so this is null and not just
    // hidden.
    EXPECT_FALSE(game.LoadScreen());
    EXPECT_EQ(Scenes::Current().Active().Name(), Levels().Configs.front()->Id());
    // The recorded values may stand still but never go back, and the last is 1.
    EXPECT_TRUE(std::ranges::is_sorted(game.bar));
    EXPECT_GE(game.bar.size(), 8u);
    EXPECT_EQ(game.bar.back(), 1);
    ExpectNoComplaints(game);
}

TEST(Start, GoesOnWithoutThePublisher)
{
    PlayedGame game;
    // Set before Begin, so that the start already meets the silent publisher. The wait for it ends
    // between 14.9 and 16.9 seconds.
    Partners::MoravelSdk::Current().Behaviour.Starts = false;
    game.Begin();
    game.Play(14.9);
    EXPECT_FALSE(game.IsLoaded());
    game.Play(2);
    EXPECT_TRUE(game.IsLoaded());
}

TEST(Start, OffersAnotherTryWhenTheLevelCantBeLoaded)
{
    PlayedGame game;
    game.Begin();
    Levels().Configs.front()->SetId("Atlantis");
    game.Play(5);
    EXPECT_TRUE(game.log.Contains("Unable to start loading scene Atlantis."));
    EXPECT_FALSE(game.IsLoaded());
    EXPECT_TRUE(game.LoadScreen()->IsVisible());
    auto& screen = game.Get<GameLoadScreenViewModel>();
    EXPECT_TRUE(screen.HasFailed.Value());

    // The new try goes on to the second level and doesn't ask for the broken one again.
    screen.TryAgain.Execute();
    game.Play(5);
    EXPECT_TRUE(game.IsLoaded());
    EXPECT_TRUE(IsHeard());
    EXPECT_EQ(Scenes::Current().Active().Name(), Levels().Configs[1]->Id());
}

TEST(Start, LoadsItsPartsInOrder)
{
    PlayedGame game;
    // Registered in mixed order on purpose. First has the earliest stage and Last the latest, with
    // the two of AfterSaveLoad between them.
    game.BeginAndLoad(&Add<Late, Last, First, Early>);
    std::string story;
    for (const LogEntry& entry : game.log.Entries())
        for (const std::string part : {"First", "Early", "TrustedClock", "InventoryAnalyticsTracker", "Late", "Last"})
            if (entry.Text == "<b>Load</b> " + part) story += part + " ";
    EXPECT_EQ(story, "First TrustedClock Early InventoryAnalyticsTracker Late Last ");
}

TEST(Start, EndsAtAPartThatFails)
{
    PlayedGame game;
    game.Begin(&Add<Broken, Last>);
    game.Play(5);
    EXPECT_TRUE(game.log.Contains("This part is broken."));
    // The bar stops short and Last gets no game to begin, but the sound must come back.
    EXPECT_LT(game.bar.back(), 1);
    EXPECT_FALSE(game.IsLoaded());
    EXPECT_TRUE(game.LoadScreen()->IsVisible());
    EXPECT_TRUE(IsHeard());
}

TEST(Start, SaysWhoPreventsIt)
{
    PlayedGame game;
    // Registered without a place in the order of names, which has to be refused.
    const auto forgotten = [](Builder& builder) { builder.Add<First>(); };
    EXPECT_THROW(game.Begin(forgotten), InvalidOperationError);
    const auto doubled = [](Builder& builder) {
        builder.Add<AutomaticRequirementExecutor>().As<IRequirementExecutor>();
    };
    EXPECT_THROW(game.Begin(doubled), ArgumentError);
    // Neither refused start may leave a scene behind.
    EXPECT_FALSE(Scenes::Current().Find("Game").IsValid());
}

TEST(Start, CanBeLeftAtAnyMoment)
{
    for (const double moment : {0.02, 0.2, 0.5, 0.8, 1.2})
    {
        // Counted before the game is made, as the number to come back to once it is destroyed.
        const int living = Living::Count();
        auto played = std::make_unique<PlayedGame>();
        PlayedGame& game = *played;
        game.Begin();
        game.Play(moment);
        game.application.Quit();
        // Quitting takes effect in a step, so one is needed before the checks.
        game.application.Step(1.0 / 60);
        EXPECT_TRUE(game.application.IsOver());
        EXPECT_TRUE(IsHeard());
        EXPECT_FALSE(WireboxProvider::Resolve<UIFrame>());
        ExpectNoComplaints(game);
        played.reset();
        // Waits at most 100 times 10 milliseconds, one second, and stops as soon as the count is
        // right.
        for (int i = 0; i < 100 && Living::Count() != living; i++) // a worker may still read a sound
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        EXPECT_EQ(Living::Count(), living) << "something is left after " << moment << " s";
    }
}

} // namespace
