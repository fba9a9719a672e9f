/*
 * Plays the game as a newcomer, first obediently and then wildly, to see that the lessons teach
 * all they should and leave nobody stuck. One player does only what the way through the campaign
 * does and must learn everything in a few battles, another has just the lesson about driving, and
 * a third stumbles about under random configurations and restarts. Time passes in steps of the
 * game, so minutes of play take less than that in tests, and random runs follow their seed.
 */
#include "engine/core/Files.h"
#include "game/battle/drive/VehicleFuel.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/levels/LevelsDataManager.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/rehearsal/Stroke.h"
#include "game/tutorials/TutorialController.h"
#include "game/tutorials/controls/Guidance.h"
#include "partners/MoravelSdk.h"
#include "partners/StoreService.h"
#include "tests/game/app/PlayedGame.h"

#include <array>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <set>
#include <sstream>

using namespace KV;

namespace
{

/// He knows nothing, and only does what the hand shows him.
TEST(Newcomer, LearnsEverythingWithinAFewBattles)
{
    PlayedGame game;
    game.IsNewcomer = true;
    game.BeginAndLoad();
    // A multiset, so a control that had to be shown twice would stand in it twice and the
    // comparison would fail.
    std::multiset<std::string> touches;
    // The way reports other stages as well; only names of controls that exist at that moment are
    // counted.
    CampaignWay way(Application::Current().ExitToken(), [&](std::string_view stage) {
        if (ControlsRegistry::Current().Find(stage)) touches.emplace(stage);
    });
    const auto& tutorials = game.Get<TutorialController>();
    const auto hasLearnt = [&](const TutorialData& tutorial) { return tutorials.IsTutorialCompleted(tutorial.Id); };
    const auto& lessons = game.Get<TutorialsConfig>().Tutorials;
    while (!std::ranges::all_of(lessons, hasLearnt))
    {
        // Bounds the loop: if a lesson can't be learnt, the test fails after six victories instead
        // of playing on.
        ASSERT_LT(game.Get<LevelsDataManager>().CompletedCount().Value(), 6);
        ASSERT_NO_FATAL_FAILURE(game.PlayThrough(way.PlayLevelAsync()));
    }
    const std::multiset<std::string> expected{
        "MainMenu/Hangar", "Hangar/UpgradeSoft",    "Hangar/Slot/1",     "Hangar/Equip",    "Button_MoveForward",
        "MainMenu/Ammo",   "Ammo/Projectile/Shell", "AmmoPopup/Upgrade", "AmmoPopup/Close", "Weapon_Volley"};
    EXPECT_EQ(touches, expected);

    game.Play(2); // until the reports are written
    std::string milestones;
    std::istringstream reports(*ReadFile(game.application.DataFolder() / "partners" / "analytics.jsonl"));
    // A line that contains "base_funnel","Step":"first_aim" adds "first_aim " to the milestones,
    // everything from the end of the mark to the next quote. Other lines are passed over.
    constexpr std::string_view mark = R"("base_funnel","Step":")";
    for (std::string report; std::getline(reports, report);)
        if (const auto at = report.find(mark); at != std::string::npos)
            milestones += report.substr(at + mark.size(), report.find('"', at + mark.size()) - at - mark.size()) + " ";
    // Compared as one string, so the order counts as well as the number of each step.
    EXPECT_EQ(milestones, "level_1_loaded level_1_started first_aim first_shot level_1_won tank_upgraded "
                          "projectile_equipped level_2_started tank_driven level_2_won projectile_upgraded "
                          "level_3_started projectile_chosen level_3_won ");
}

/// He only has the lesson that shows the drive button.
class LearningDriver
{
public:
    LearningDriver()
    {
        game.IsNewcomer = true;
        game.Begin();
        // The configuration is changed between Begin and Load, so that loading already works with
        // a free drive button and with this lesson alone.
        game.Get<GameConfig>().MovementAvailabilityRestrictions.clear();
        game.Get<TutorialsConfig>().Tutorials = {
            {.Id = "Drive", .Flow = ResourceReference<TutorialFlow>("Tutorials/MoveForwardTutorial")}};
        game.Load();
        // Waits up to ten seconds for the hand. If it doesn't come, Push returns zero and
        // HasLearnt tells the rest.
        for (int i = 0; i < 100 && !Asked(); i++)
            game.Play(0.1);
    }

    static const GenericControl* Asked() { return ControlsRegistry::Current().FindPointedAt(); }

    /// How often he pushes the button until nobody asks for it any more.
    int Push(float seconds)
    {
        int touches = 0;
        // Asks anew before each touch, since the lesson may have ended with the last one. The
        // limit of 100 keeps an endless lesson from hanging the test.
        for (; touches < 100 && Asked(); touches++)
        {
            game.application.Finish(Thumb(game.application.ExitToken()).TouchAsync(Asked()->Element(), seconds));
            game.Play(0.5);
        }
        return touches;
    }

    bool HasLearnt() const { return game.Get<TutorialController>().IsTutorialCompleted("Drive"); }

    PlayedGame game;
};

/// However short his touches are: they count together.
TEST(Newcomer, IsShownHowToDriveUntilHeDoes)
{
    // The second number is the most touches he may need; fewer are fine. Touches of 0.1 s may take
    // four, one of 0.7 s has to be enough.
    for (const auto& [seconds, touches] : {std::pair(0.02f, 12), {0.1f, 4}, {0.2f, 2}, {0.7f, 1}})
    {
        // A new game for each length, or the second driver would know already what the first has
        // learnt.
        SCOPED_TRACE(seconds);
        LearningDriver driver;
        EXPECT_LE(driver.Push(seconds), touches);
        EXPECT_TRUE(driver.HasLearnt());
    }
    LearningDriver driver;
    // Takes all fuel away, so that pushing the button moves nothing. The lesson must give up after
    // a few touches without counting as learnt.
    CampaignWay::Roster().Player()->Resolve<VehicleFuel>().Consume(1000);
    EXPECT_LE(driver.Push(0.3f), 7);
    EXPECT_FALSE(driver.HasLearnt()) << "without fuel";
}

/// He touches anything, runs out of money, and kills the game in the middle of lessons. The publisher changes at each
/// start what opens lessons and windows, with or without sense.
class Stumbler
{
public:
    explicit Stumbler(std::uint64_t seed) : random(seed)
    {
        game.IsNewcomer = true;
        // Before the game begins, because it reads these documents at its start.
        DrawDocuments();
        game.BeginAndLoad();
        // The documents may make no sense as rules, but they have to be readable; otherwise the
        // run would test the defaults.
        EXPECT_FALSE(game.log.Contains("Can't deserialize"));
        AnswerDialogs();
        // He gets zero to two victories first, so that the stumbling begins at different points of
        // the campaign.
        for (int levels = random.Range(0, 3); Victories() < levels && !testing::Test::HasFailure();)
            FollowTheHand();
        for (int touches = random.Range(5, 60); touches > 0; touches--)
            Stumble();
    }

    /// To the next victory.
    void ComeToHisSenses()
    {
        const double start = time;
        // A lost battle leaves the count as it was, so he tries again until one more is won or
        // something has failed.
        for (const int before = Victories(); Victories() == before && !testing::Test::HasFailure();)
        {
            FollowTheHand();
            EXPECT_LT(time - start, 600);
        }
    }

    // Seconds played in Play alone; the test adds them up to know when to stop.
    double time = 0;

private:
    void DrawDocuments()
    {
        const std::array lessons{"AimTutorial",         "MoveForwardTutorial", "WeaponSelectionTutorial",
                                 "TankUpgradeTutorial", "EquipTutorial",       "UpgradeTutorial"};
        const auto restrictions = [&]() -> std::string {
            const char* other = lessons[static_cast<std::size_t>(random.Range(0, static_cast<int>(lessons.size())))];
            // Range gives 0 to 4, so two draws in five end in the default and leave the lesson
            // free. The first case closes it for good, the others tie it to a level or to a
            // lesson, which may even be itself.
            switch (random.Range(0, 5))
            {
            case 0:
                return R"([{"$type":"KV.Restrictions.BoolRestriction, Game","Pass":false}])";
            case 1:
                return R"([{"$type":"KV.LevelPassedRestriction, Game","LevelNumber":1}])";
            case 2:
                return fmt::format(R"([{{"$type":"KV.IsTutorialCompletedRestriction, Game","TutorialId":"{}"}}])",
                                   other);
            default:
                return "[]";
            }
        };
        // The comma depends on whether anything has been written yet, so the list has none at its
        // front or end.
        std::string known;
        for (const char* lesson : lessons)
            known +=
                fmt::format(R"({}{{"Id":"{}","Restrictions":{}}})", known.empty() ? "" : ",", lesson, restrictions());
        WriteFile(remote.Path() / "Tutorials.json", fmt::format(R"({{"Tutorials":[{}]}})", known));
        WriteFile(remote.Path() / "Game.json",
                  fmt::format(R"({{"MovementAvailabilityRestrictions":{},"StartGameplayScreenRestrictions":{}}})",
                              restrictions(), restrictions()));
    }

    // Adverts are watched, no consent is asked for and purchases are cancelled, so no dialogue
    // waits for an answer. It is called again after each restart.
    static void AnswerDialogs()
    {
        Partners::MoravelSdk::Current().Behaviour.Adverts = Partners::AdvertAnswer::Watch;
        Partners::MoravelSdk::Current().Behaviour.IsConsentApplicable = false;
        Partners::StoreService::Current().Behaviour.Purchases = Partners::StoreAnswer::Cancel;
    }

    static int Victories() { return PlayedGame::Get<LevelsDataManager>().CompletedCount().Value(); }

    // Gives up silently after the longest time; the caller has to check whether the task is done.
    // Each frame is counted in the player's time.
    void Play(const Task<>& task, double longest = 600)
    {
        constexpr double frame = 1 / 60.0;
        for (; !task.IsDone() && longest > 0; longest -= frame, time += frame)
            game.Play(frame);
    }

    void FollowTheHand()
    {
        // Stops the way if it is stuck, so that it doesn't go on touching after this function has
        // returned.
        CancellationSource patience;
        std::string last;
        CampaignWay way(patience.GetToken(), [&](std::string_view stage) { last = stage; });
        const Task<> level = way.PlayLevelAsync();
        Play(level);
        const UIView* window = game.Get<UIFrame>().Current();
        EXPECT_TRUE(level.IsDone()) << "stuck in " << (window ? window->Name() : "no window") << " after " << last;
        patience.Cancel();
    }

    void Stumble()
    {
        const auto somewhere = [&] { return Vec2(random.Double(), random.Double()); };
        // Seven times in ten both ends are the same point and it is a tap, else a stroke across
        // the screen.
        const Vec2 from = somewhere(), to = random.Double() < 0.7 ? from : somewhere();
        Play(DrawAsync({.From = from, .To = to, .Duration = 0.3f, .Lift = 0.6f}, Application::Current().ExitToken()));
        const GenericControl* asked = ControlsRegistry::Current().FindPointedAt();
        // Half of the time he also follows the hand, so lessons get on and are left at various
        // steps.
        if (asked && random.Double() < 0.5)
            Play(Thumb(Application::Current().ExitToken()).TouchAsync(asked->Element(), 0.1f));
        if (random.Double() < 0.1) game.Get<InventoryStorage>().Set(ItemType::SoftCurrency, 0, "test");
        // About three touches in a hundred end with the game being killed, in whatever state the
        // stumbling has left it.
        if (random.Double() >= 0.03) return;
        // The new documents have to lie there before the restart reads them, so rules can change
        // under a saved game.
        DrawDocuments();
        game.KillAndRestart();
        AnswerDialogs();
    }

    // Declared before the game, whose options need its path, and so removed only after the game
    // has gone.
    const TemporaryFolder remote;
    PlayedGame game{{{"remote-folder", remote.Path()}}};
    Random random;
};

/// MINUTES=60 for a long evening, SEED=7 to begin with that one.
TEST(Newcomer, IsNeverStuck)
{
    const char *minutes = std::getenv("MINUTES"), *first = std::getenv("SEED");
    double played = 0;
    // Goes on with new seeds until 120 seconds of play, or the given minutes, have been reached. A
    // player who has begun always finishes, so the total may be longer.
    for (std::uint64_t seed = first ? std::strtoull(first, nullptr, 10) : 1;
         played < (minutes ? 60 * std::atof(minutes) : 120) && !HasFailure(); seed++)
    {
        // Names the seed in a failure, so that SEED can begin with that player.
        SCOPED_TRACE(seed);
        Stumbler player(seed);
        player.ComeToHisSenses();
        played += player.time;
    }
}

} // namespace
