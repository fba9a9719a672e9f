/*
 * Plays scripted battles and compares what comes out with what is expected. A script in JSON goes
 * through ReadBattleScript to Perform, which hands back a Performance with the story, the outcome,
 * the number of turns and the faults. Tests that must reach into a battle pass a TakeSeats
 * callback: it gets the Rehearsal, where it swaps the vehicle or the camera or subscribes to
 * events, and the subscriptions are kept in the test so that they last through Perform. Two tests
 * at the end play random scripts until the time is up and check which line a broken script is
 * blamed on.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/data/Json.h"
#include "engine/host/Application.h"
#include "game/battle/GameplaySystem.h"
#include "game/battle/GameplayTurnTimer.h"
#include "game/battle/input/IVehicleInputController.h"
#include "game/combat/projectiles/IProjectileInputController.h"
#include "game/rehearsal/RandomBattle.h"
#include "game/rehearsal/Rehearsal.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"

#include <chrono>
#include <filesystem>
#include <fmt/ranges.h>
#include <gtest/gtest.h>

using namespace Engine;
using namespace KV;

namespace
{

class RehearsalTests : public testing::Test
{
protected:
    // Stands before the stage because members are built in this order and destroyed in reverse, so
    // the stage does not outlive the application.
    Application application;
    RehearsalStage stage;
};

/// The stories lie beside the scripts. What `battle FILE` prints takes their place when a change is meant.
TEST(BattleStories, AreTheSameAsEver)
{
    // Counts the stories that were played. A directory without scripts would otherwise pass
    // unnoticed, and a new story must raise the number below.
    int count = 0;
    for (const auto& entry : std::filesystem::directory_iterator("tests/game/rehearsal/Battles"))
    {
        std::filesystem::path file = entry.path();
        if (file.extension() != ".json") continue;
        // Each story gets an application and a stage of its own, since the order in which the
        // directory is listed is unspecified and should not matter.
        const Application application;
        const RehearsalStage stage;
        const Performance performance = Perform(ReadBattleScript(*ReadFile(file)));
        // Replaces the extension in place, so the message names the text and not the script. A
        // missing text counts as an empty one, and the failed comparison then prints the whole
        // story.
        EXPECT_EQ(performance.Story, ReadFile(file.replace_extension(".txt")).value_or("")) << file;
        count++;
    }
    EXPECT_EQ(count, 7);
}

TEST_F(RehearsalTests, AimsAlikeWithTheFirstTank)
{
    const std::string file = "tests/game/rehearsal/Battles/ByFinger";
    const auto takeSeats = [](Rehearsal& rehearsal) { rehearsal.PlayerVehicle = "Scout"; };
    const Performance performance = Perform(ReadBattleScript(*ReadFile(file + ".json")), {.TakeSeats = takeSeats});
    EXPECT_EQ(performance.Story, ReadFile(file + ".txt").value_or(""));
}

TEST_F(RehearsalTests, EndsAsItShould)
{
    // In these scripts 0 is the player and the numbers from 1 on are opponents; a hit names its
    // target and the damage. The list of turns starts over when it runs out: with one entry that
    // hits opponent 1 for 30, and that opponent idle, the end is expected in turn 4, since three
    // hits make 90 and the fourth 120, against a health of 100.
    const struct
    {
        const char *What, *Script, *Outcome;
        // Counts the turns of both sides; a battle that ends before the first one has 0. With 2
        // skipped turns allowed at most, the player passes in turn 1, shoots in turn 3, which
        // begins the count anew, and passes in turns 5 and 7, so the loss comes in turn 7 and not
        // in turn 5.
        int Turns;
    } cases[] = {
        {"drowned before the start", R"({ "Events": [{ "At": 0.2, "Drown": 0 }], "Revives": [true] })",
         "PlayerLost by Elimination", 0},
        {"destroyed before the start, and revived",
         R"({ "Events": [{ "At": 0.2, "Destroy": 0 }, { "At": 9, "Destroy": 1 }], "Revives": [true] })",
         "PlayerWon by Elimination", 1},
        {"both fall at once", R"({ "Turns": [{ "After": 1, "Hits": [[0, 100], [1, 100]] }] })",
         "PlayerLost by Elimination", 1},
        {"both fall at once, and the player comes back",
         R"({ "Turns": [{ "After": 1, "Hits": [[0, 100], [1, 100]] }], "Revives": [true] })",
         "PlayerWon by Elimination", 1},
        {"a revive that fails counts as declined",
         R"({ "Events": [{ "At": 1, "Destroy": 0 }], "Revives": [{ "Fails": true }] })", "PlayerLost by Elimination",
         1},
        {"drowned while barrels go off: no offer",
         R"({ "Events": [{ "At": 4, "Drown": 0, "OpenDamage": 3 }], "Revives": [true] })", "PlayerLost by Elimination",
         1},
        {"dead while barrels go off, and nobody else can act",
         R"({ "Idle": [1], "Camera": 0, "Turns": [{ "After": 1 }],
              "Events": [{ "At": 2.8, "OpenDamage": 3 }, { "At": 3, "Destroy": 0 }] })",
         "PlayerLost by Elimination", 1},
        {"the round limit waits for the last barrel",
         R"({ "Rules": { "MaxRounds": 1 }, "Turns": [{ "After": 1 }, { "After": 1, "Hits": [[0, 1], [0, 99]], "OpenDamage": 5 }] })",
         "PlayerLost by Elimination", 2},
        {"a tie at the round limit loses",
         R"({ "Rules": { "MaxRounds": 1 }, "Turns": [{ "After": 1 }, { "After": 1 }] })", "PlayerLost by RoundLimit",
         2},
        {"nobody else can act", R"({ "Idle": [1], "Camera": 0, "Turns": [{ "After": 1, "Hits": [[1, 30]] }] })",
         "PlayerWon by Elimination", 4},
        {"abandoned in an opponent's turn",
         R"({ "Turns": [{ "After": 1 }, {}], "Events": [{ "On": "TurnCompleted", "Abandon": true }] })",
         "PlayerLost by Absence", 1},
        {"a listener fails each time",
         R"({ "Turns": [{ "After": 1, "Hits": [[1, 100]] }],
              "Events": [{ "On": "Preparing", "Throw": true }, { "On": "Started", "Throw": true },
                         { "On": "TurnCompleted", "Throw": true }, { "On": "SessionCompletes", "Throw": true },
                         { "On": "OutcomeLatched", "Throw": true }, { "On": "Finished", "Throw": true }] })",
         "PlayerWon by Elimination", 1},
        {"an opponent loses its head", R"({ "Turns": [{ "After": 1, "Hits": [[1, 60]] }, { "Answer": "Fails" }] })",
         "PlayerWon by Elimination", 3},
        {"an opponent burns down while it aims",
         R"({ "Health": [100, 50, 50], "Turns": [{ "After": 1, "Hits": [[2, 50]] }, { "After": 9 }],
              "Events": [{ "At": 6, "Destroy": 1 }] })",
         "PlayerWon by Elimination", 2},
        {"one burns down while it aims, and the next one acts at once",
         R"({ "Health": [100, 50, 50], "Events": [{ "At": 6, "Destroy": 1 }],
              "Turns": [{ "After": 1 }, { "After": 9 }, { "After": 1, "Hits": [[2, 50]], "Answer": "Fails" }] })",
         "PlayerWon by Elimination", 6},
        {"turns that pass are counted anew after a shot",
         R"({ "Rules": { "TurnDurationSeconds": 1, "MaxSkippedTurns": 2 },
              "Turns": [{}, {}, { "After": 0.5 }, {}, {}, {}, {}] })",
         "PlayerLost by Elimination", 7},
        {"without health there is nothing to lose", R"({ "Health": [100, 0] })", "PlayerWon by Elimination", 0},
    };

    for (const auto& [what, script, outcome, turns] : cases)
    {
        const Performance performance = Perform(ReadBattleScript(script));
        EXPECT_EQ(performance.Outcome, outcome) << what << "\n" << performance.Story;
        EXPECT_EQ(performance.Turns, turns) << what << "\n" << performance.Story;
        // Scripted failures are no faults: the case in which listeners throw again and again must
        // leave this list empty, too.
        EXPECT_TRUE(performance.Faults.empty()) << what << "\n" << performance.Story;
    }
}

/// What the caller has left has no outcome any more, and nobody is told of an end.
TEST_F(RehearsalTests, EndsInSilenceWhenTheCallerLeaves)
{
    // The first three leave before anything is decided, so the outcome reads "left". In the last
    // two the victory is already settled and stays, but its end is not announced. The times
    // matter, as a slightly different one could miss the moment that the case is named after.
    const struct
    {
        const char *What, *Script, *Outcome;
    } cases[] = {
        {"while an opponent comes into view",
         R"({ "Health": [100, 100, 100], "Camera": 1, "Turns": [{ "After": 1 }], "Events": [{ "At": 6.5, "Leave": true }] })",
         "left"},
        {"while the wreck is shown", R"({ "Events": [{ "At": 1, "Destroy": 0 }, { "At": 2, "Leave": true }] })",
         "left"},
        {"while a revive is offered",
         R"({ "Events": [{ "At": 1, "Destroy": 0 }, { "At": 3.5, "Leave": true }], "Revives": [true] })", "left"},
        {"while the victory after a revive is shown",
         R"({ "Turns": [{ "After": 1, "Hits": [[0, 100], [1, 100]] }], "Revives": [true],
              "Events": [{ "At": 7.2, "Leave": true }] })",
         "PlayerWon by Elimination"},
        {"when it hears of the victory after a revive",
         R"({ "Turns": [{ "After": 1, "Hits": [[0, 100], [1, 100]] }], "Revives": [true],
              "Events": [{ "On": "SessionCompletes", "Dispose": true }] })",
         "PlayerWon by Elimination"},
    };

    for (const auto& [what, script, outcome] : cases)
    {
        const Performance performance = Perform(ReadBattleScript(script));
        EXPECT_EQ(performance.Outcome, outcome) << what << "\n" << performance.Story;
        // Looks for the exact words of the story, so whoever rewords that line must change them
        // here; otherwise this check passes whatever happens.
        EXPECT_FALSE(performance.Story.contains("all inputs are off")) << what << "\n" << performance.Story;
        EXPECT_TRUE(performance.Faults.empty()) << what << "\n" << performance.Story;
    }
}

/// Or a player who is killed now would be offered the next one at once.
TEST_F(RehearsalTests, SavesThatAReviveWasUsed)
{
    Subscription saved;
    std::string state;
    const auto takeSeats = [&](Rehearsal& rehearsal) {
        // Reads the save while the level's services can still be reached. If nothing was kept, an
        // empty object stands in for it, so there is text to parse in either case.
        saved = rehearsal.BattleDisposed.Subscribe(
            [&] { state = rehearsal.Level().Get<CareerSaves>().Kept.value_or(Durabel::SaveObject{"{}"}).Data; });
    };
    Perform(ReadBattleScript(R"({ "Events": [{ "At": 1, "Destroy": 0 }, { "At": 12, "Leave": true }],
                                  "Revives": [true] })"),
            {.TakeSeats = takeSeats});
    EXPECT_EQ(ReadJson<SaveData>(state, Json::Save).Revive.GamesSinceRevive, 0) << state;
}

/// It aims from the beginning of the turn on, and not before.
TEST_F(RehearsalTests, ForgetsWhatAFingerDidBeforeTheTurn)
{
    std::vector<VehicleAimAngles> shots;
    Subscription fired;
    // The stroke starts at 5.5 and moves for 0.4, so the finger is still from about 5.9 on but
    // stays down. The first two turns fire at a scripted time; the third gives none, and the one
    // shot counted below comes from the finger.
    Perform(ReadBattleScript(R"({ "Turns": [{ "After": 1 }, { "After": 1 }, { "Hits": [[1, 100]] }],
                                  "Events": [{ "At": 5.5, "Stroke": "0.6,0.25 to 0.9,0.5 in 0.4, lift after 6" }] })"),
            {.TakeSeats = [&](Rehearsal& rehearsal) {
                fired = rehearsal.FingerFired.Subscribe([&](VehicleAimAngles angles) { shots.push_back(angles); });
            }});
    ASSERT_EQ(shots.size(), 1);
    EXPECT_NEAR(shots[0].Pitch, 5, 0.01);
    EXPECT_NEAR(shots[0].Yaw, 0, 0.01);
}

/// A screen may well take the end of the inputs for the end of the battle.
TEST_F(RehearsalTests, HasNoOutcomeWhenTheBattleIsAbandonedWhileTheCallerLeaves)
{
    Subscription made, inputs;
    const auto takeSeats = [&](Rehearsal& rehearsal) {
        made = rehearsal.BattleMade.Subscribe([&] {
            auto& hand = rehearsal.Roster().Player()->Resolve<IVehicleInputController>();
            inputs = hand.IsActive().Subscribe([&](bool isActive) {
                // Runs in the middle of leaving: the inputs go off because the caller has left,
                // and this abandons the same battle. The outcome must stay "left" and not become a
                // loss by absence.
                if (!isActive) rehearsal.Battle()->AbandonBattle();
            });
        });
    };
    const Performance performance =
        Perform(ReadBattleScript(R"({ "Events": [{ "At": 1, "Leave": true }] })"), {.TakeSeats = takeSeats});
    EXPECT_EQ(performance.Outcome, "left") << performance.Story;
}

/// Breaks off its first views of opponents, as if somebody else had taken it away.
class RestlessCamera : public Living, public IGameplayCameraController
{
public:
    // Waits for nothing, so it completes or fails at once. Cancelled is thrown although the token
    // is not even looked at.
    Task<> ChangeModeAsync(GameplayCameraMode mode, GameplayCameraTargets, Token) override
    {
        const bool isOpponent = mode == GameplayCameraMode::OpponentEntity;
        inARow = isOpponent ? inARow + 1 : 0;
        MostInARow = std::max(MostInARow, inARow);
        // Counts opponents' views alone, since the right side is not reached for other modes.
        // Views 1 to 20 are broken off, and from the 21st on they succeed.
        if (isOpponent && broken++ < 20) throw Cancelled();
        co_return;
    }

    void FreezeEntityTargets(Ref<Transform>, Ref<Transform>) override {}

    void ResumeEntityTargets(Ref<Transform>, Ref<Transform>) override {}

    void FreezeTracking(Ref<Transform>) override {}

    int MostInARow = 0;

private:
    int inARow = 0, broken = 0;
};

TEST_F(RehearsalTests, AsksNoOpponentTwiceBeforeThePlayerWasAsked)
{
    // The rehearsal gets a bare pointer, so the camera is owned here, where it outlasts Perform
    // and can be asked for its count.
    const auto camera = std::make_shared<RestlessCamera>();
    const Performance performance =
        Perform(ReadBattleScript(R"({ "Health": [100, 100, 100], "Turns": [{ "After": 1 }],
                                      "Events": [{ "At": 30, "Destroy": 0 }] })"),
                {.TakeSeats = [&](Rehearsal& rehearsal) { rehearsal.Camera = camera.get(); }});
    EXPECT_EQ(performance.Outcome, "PlayerLost by Elimination") << performance.Story;
    // Health is given for three, the player and two opponents, so two views in a row are one for
    // each opponent. A third would mean that one was asked again before the player.
    EXPECT_EQ(camera->MostInARow, 2) << performance.Story;
}

/// The HUD watches all this.
TEST_F(RehearsalTests, GoesOnWhenEverybodyWhoWatchesFails)
{
    std::vector<Subscription> watchers;
    int failures = 0;
    // Takes observables of various types, because the callback ignores the value. It counts before
    // it throws, as nothing after the throw would run.
    const auto watch = [&](const auto& observable) {
        watchers.push_back(observable.Subscribe([&] {
            failures++;
            throw Error("Scripted: a display is broken.");
        }));
    };
    const auto takeSeats = [&](Rehearsal& rehearsal) {
        watchers.push_back(rehearsal.BattleMade.Subscribe([&] {
            watch(rehearsal.Battle()->CanSelectPlayerWeapon());
            auto& timer = rehearsal.BattleScope().Get<GameplayTurnTimer>();
            watch(timer.Active());
            watch(timer.Seconds());
            for (const Ref<GameEntityScope>& entity : rehearsal.Roster().Entities())
            {
                watch(entity->Resolve<IVehicleInputController>().IsActive());
                watch(entity->Resolve<IVehicleInputController>().IsMovementActive());
                watch(entity->Resolve<IProjectileInputController>().IsActive());
                watch(entity->Resolve<EntityHealth>().CurrentHealth());
                watch(entity->Resolve<EntityHealth>().IsAlive());
            }
        }));
    };
    const Performance performance = Perform(ReadBattleScript(R"({ "Rules": { "TurnDurationSeconds": 3 },
                                      "Turns": [{ "After": 1, "Hits": [[1, 60]] }, {}] })"),
                                            {.TakeSeats = takeSeats});
    EXPECT_EQ(performance.Outcome, "PlayerWon by Elimination") << performance.Story;
    EXPECT_EQ(performance.Turns, 3) << performance.Story;
    EXPECT_TRUE(performance.Faults.empty()) << performance.Story;
    // Proves that the watchers were called at all; without it the test would pass if no
    // subscription worked.
    EXPECT_GT(failures, 20);
}

/// As many battles as fit into this time: thousands under the sanitizers. MINUTES=60 for a long evening, SEED=7 to
/// begin with that one.
TEST_F(RehearsalTests, SurvivesAnything)
{
#if __has_feature(address_sanitizer)
    constexpr std::chrono::seconds shortTime(40);
#else
    constexpr std::chrono::seconds shortTime(3);
#endif
    const char *minutes = std::getenv("MINUTES"), *first = std::getenv("SEED");
    const std::chrono::seconds time = minutes ? std::chrono::minutes(std::atoi(minutes)) : shortTime;
    const auto end = std::chrono::steady_clock::now() + time;
    // The clock is looked at between battles, so the last one is played to its end. Seeds count up
    // from 0, or from SEED, so runs repeat the same battles in the same order and a faster machine
    // merely gets further.
    for (int seed = first ? std::atoi(first) : 0; std::chrono::steady_clock::now() < end; seed++)
    {
        Random random(static_cast<std::uint64_t>(seed));
        const BattleScript script = DrawBattle(random);
        const auto takeSeats = [seed](Rehearsal& rehearsal) {
            // Depends on the seed alone, so that a replay with SEED gets the same vehicle: seeds
            // 0, 3 and 6 drive the Scout.
            if (seed % 3 == 0) rehearsal.PlayerVehicle = "Scout"; // has armour that shells pierce
        };
        const Performance performance = Perform(script, {.TakeSeats = takeSeats});
        ASSERT_TRUE(performance.Faults.empty())
            << fmt::format("{}\nSEED={}\n", fmt::join(performance.Faults, "\n"), seed) << WriteBattleScript(script);
        // Writes, reads and writes again: two equal texts show that the reader gives back what the
        // writer wrote, without comparing scripts field by field.
        EXPECT_EQ(WriteBattleScript(ReadBattleScript(WriteBattleScript(script))), WriteBattleScript(script));
    }
}

TEST_F(RehearsalTests, NamesTheLineOfAFault)
{
    const struct
    {
        const char* Text;
        int Line;
    } cases[] = {
        {"{\n \"Healt\": [1, 2] }", 2},
        {"{ \"Turns\": [{},\n { \"Hits\": [[1, 5],\n [2, 5]] }] }", 3},
        {"{ \"Events\": [\n { \"Drown\": 0 }] }", 2},
        {"{ \"Health\": [5] }", 1},
        {"{ \"Turns\": [{ \"Strokes\": [\n \"0.5,0.5 to the left\"] }] }", 2},
    };

    for (const auto& [text, line] : cases)
    {
        try
        {
            ReadBattleScript(text);
            // Reached if the reader accepts the text, which would otherwise pass as a success.
            ADD_FAILURE() << text;
        }
        catch (const JsonError& fault)
        {
            EXPECT_EQ(fault.Line(), line) << text << "\n" << fault.what();
        }
    }
}

} // namespace
