/*
 * Lets simulated players with different touch habits play the first four missions, and checks that
 * they complete the tutorials and come past certain screens. PlayAs builds a Beginner from a
 * Person; his CampaignWay does the touching and reports each stage to Hear, which collects the
 * names and arranges the defeat in the second mission. The played seconds that PlayAs returns add
 * up to the time budget of the invented players.
 */
#include "engine/debug/DebugPanel.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/levels/LevelsDataManager.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/tutorials/TutorialController.h"
#include "partners/MoravelSdk.h"
#include "tests/game/app/PlayedGame.h"

#include <array>
#include <cmath>
#include <cstdlib>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <set>

using namespace KV;

namespace
{

/// Plays his first four missions. In the second one he is destroyed, and buys a second life with an advert.
class Beginner
{
public:
    Beginner(const TouchHabit& habit, double frame)
        : way(patience.GetToken(), [this](std::string_view stage) { Hear(stage); }, habit)
    {
        game.IsNewcomer = true;
        game.Frame = frame;
        game.BeginAndLoad();
        Partners::MoravelSdk::Current().Behaviour.Adverts = Partners::AdvertAnswer::Watch;
    }

    ~Beginner() { patience.Cancel(); } // he may be stuck

    void Play()
    {
        // A fatal failure ends the loop, so no further mission starts after one in which he got
        // stuck.
        for (int level = 0; level < 4 && !testing::Test::HasFatalFailure(); level++)
            game.PlayThrough(way.PlayLevelAsync());
    }

    std::set<std::string> stages;
    PlayedGame game;

private:
    void Hear(std::string_view stage)
    {
        const bool isSecondLevel = game.Get<LevelsDataManager>().CompletedCount().Value() == 1;
        // The emplace stands first, so a stage is recorded whatever the other conditions say. It
        // succeeds only when the name is new, so the button arms the defeat only if it is first
        // heard of in the second mission.
        if (stages.emplace(stage).second && stage == "Button_MoveForward" && isSecondLevel) isDoomed = true;
        // The flag is read and cleared only on a "shot", so it waits for the next one and works
        // once.
        if (stage != "shot" || !std::exchange(isDoomed, false)) return;
        for (const auto& opponent : CampaignWay::Roster().Opponents()) // the strong need not fear a second life
            opponent->Resolve<EntityDamageSystem>().ApplyDamage(
                opponent->Resolve<EntityHealth>().CurrentHealth().Value() / 2 + 1, {});
        DebugPanel::Current().Run("Gameplay/DestroyPlayer");
    }

    CancellationSource patience;
    CampaignWay way;
    bool isDoomed = false;
};

struct Person
{
    std::string Name;
    TouchHabit Habit;
    double Frames = 60; // a second
};

// The same seed gives the same person, because the numbers are drawn in a fixed order. Another
// draw in between would change what a known seed stands for.
Person Invent(int seed)
{
    Random random(static_cast<std::uint64_t>(seed));
    // Spreads evenly over ratios, not differences: between 0.02 and 2 a random 0.5 gives 0.02 *
    // 100^0.5 = 0.2, so short taps are as frequent as long ones.
    const auto between = [&](float least, float most) { return least * std::pow(most / least, random.Value()); };
    Person person{fmt::format("seed {}", seed)};
    person.Habit.Tap = person.Habit.Push = between(0.02f, 2);
    if (random.Value() < 0.8f) person.Habit.Haste = between(0.05f, 1);
    if (random.Value() < 0.3f) person.Habit.Slip = between(0.002f, 0.02f);
    person.Habit.Slant = 45 * (random.Value() * 2 - 1);
    person.Frames = std::array{12, 60, 120}[static_cast<std::size_t>(random.Range(0, 3))];
    return person;
}

/// Returns how many seconds that took.
double PlayAs(const Person& person)
{
    SCOPED_TRACE(fmt::format("{}: taps {} s, haste {}, slip {}, slant {}, {} frames", person.Name, person.Habit.Tap,
                             person.Habit.Haste, person.Habit.Slip, person.Habit.Slant, person.Frames));
    Beginner player(person.Habit, 1 / person.Frames);
    player.Play();
    for (const TutorialData& lesson : player.game.Get<TutorialsConfig>().Tutorials)
        EXPECT_TRUE(player.game.Get<TutorialController>().IsTutorialCompleted(lesson.Id)) << lesson.Id;
    for (const char* stage : {"revive", "DailyChestScreen", "DailyChestAdPopup"})
        EXPECT_TRUE(player.stages.contains(stage)) << stage;
    return Clock::Current().UnscaledNow();
}

/// MINUTES=60 for others after them, SEED=7 to begin with that one.
TEST(TouchHabits, LeadEverybodyThroughTheFirstMissions)
{
    for (const Person& person : std::initializer_list<Person>{
             {"blinks", {.Tap = 0.02f, .Push = 0.02f}},
             {"hammers", {.Tap = 0.05f, .Push = 0.05f, .Haste = 0.1}},
             {"taps on", {.Tap = 0.1f, .Push = 0.1f, .Haste = 0.4, .Slant = 20}, 12},
             {"slips", {.Tap = 0.2f, .Push = 0.2f, .Haste = 0.3, .Slip = 0.014f, .Slant = -20}},
             {"presses long", {.Tap = 2, .Push = 2, .Haste = 0.3}, 120},
         })
        if (!HasFailure()) PlayAs(person);

    const char *minutes = std::getenv("MINUTES"), *first = std::getenv("SEED");
    double played = 0;
    // Without MINUTES nobody is invented, even if SEED is set. The budget is checked between
    // players, so the last one may exceed it.
    for (int seed = first ? std::atoi(first) : 1; minutes && played < 60 * std::atof(minutes) && !HasFailure(); seed++)
        played += PlayAs(Invent(seed));
}

} // namespace
