/*
 * Checks in which order a chain of lessons is taught when some of them decline, fail, throw or are
 * cut short. Three tutorials share one scripted flow, which notes the active id in a static string
 * and takes its ending from a static script. Each case runs the chain twice in one classroom and
 * once more in a new one, which tells what is retried at once from what rests until the next
 * level.
 */
#include "engine/async/Waits.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/scene/SceneTypes.h"
#include "game/tutorials/TutorialController.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>
#include <map>

using namespace KV;

namespace
{

/// Ends as the test says: completed, declined, failed, with an error, or not at all.
class ScriptedLesson : public TutorialFlow
{
public:
    // With "dc" the first lesson of that id declines and the second completes. An id whose letters
    // are used up, or that has none, completes.
    static inline std::map<std::string, std::string> Ends; // a letter for each time
    static inline std::string Taught;                      // ids, in order

    Task<LessonEnd> TeachAsync(Token token) override
    {
        // One flow serves all three ids, so only the controller can tell which of them is being
        // taught.
        const std::string& id = PlayedGame::Get<TutorialController>().ActiveTutorialId();
        Taught += id;
        std::string& ends = Ends[id];
        const char end = ends.empty() ? 'c' : ends.front();
        if (!ends.empty()) ends.erase(0, 1);
        if (end == '!') throw InvalidOperationError("This lesson has a fault.");
        // Far longer than Teach plays, so the wait ends by the token and not by the clock.
        if (end == '.') co_await Delay(1000, token);
        co_return end == 'd' ? LessonEnd::Declined : end == 'f' ? LessonEnd::Failed : LessonEnd::Completed;
    }

private:
    BOOST_DESCRIBE_CLASS(ScriptedLesson, (TutorialFlow), (), (), ())
};

class LessonChains : public testing::Test
{
protected:
    LessonChains()
    {
        game.BeginAndLoad();
        RegisterDataTypes(types);
        RegisterSceneTypes(types);
        types.Add<ScriptedLesson>();
        for (const char* id : {"A", "B", "C"})
            game.Get<TutorialsConfig>().Tutorials.push_back(
                {.Id = id, .Flow = ResourceReference<TutorialFlow>("Scripted")});
    }

    /// What was taught, in order, until nothing more could be.
    std::string Teach(std::map<std::string, std::string> ends = {})
    {
        Assets files(types, {"tests/game/rehearsal/Lessons"});
        ScriptedLesson::Ends = std::move(ends);
        // Static, so the ids of the previous call would otherwise stand at the front of this
        // result.
        ScriptedLesson::Taught.clear();
        CancellationSource patience;
        const Task<> chain = game.Get<TutorialController>().TeachAsync(room, patience.GetToken());
        game.Play(0.1);
        patience.Cancel(); // what still waits
        game.Play(0.1);
        EXPECT_TRUE(chain.IsDone());
        return ScriptedLesson::Taught;
    }

    void EnterNextLevel() { room = std::make_shared<Classroom>(TutorialContext::Gameplay, game.Get<Scope>()); }

    TypeRegistry types;
    PlayedGame game;
    std::shared_ptr<Classroom> room;
};

TEST_F(LessonChains, GoOnWithWhatCanBeTaught)
{
    struct Case
    {
        const char* Story;
        std::map<std::string, std::string> Ends;
        std::string Taught, TaughtAfterwards, TaughtInTheNextLevel;
    };

    // In the second row A declines and B completes; that change brings A back before C has its
    // turn, hence ABAC.
    const Case cases[] = {
        {"each is completed", {}, "ABC", "", ""},
        {"who declines is asked again when something has changed", {{"A", "dc"}}, "ABAC", "", ""},
        {"all decline", {{"A", "d"}, {"B", "d"}, {"C", "d"}}, "ABC", "ABC", ""},
        {"who fails rests until the next level", {{"A", "f"}}, "ABC", "", "A"},
        {"an error is a failure", {{"B", "!"}}, "ABC", "", "B"},
        {"who is stopped begins anew", {{"B", "."}}, "AB", "BC", ""},
    };
    for (const Case& each : cases)
    {
        SCOPED_TRACE(each.Story);
        // The cases share one game, so what the previous case has completed must be forgotten
        // first.
        game.Get<TutorialController>().Reset();
        EnterNextLevel();
        EXPECT_EQ(Teach(each.Ends), each.Taught);
        EXPECT_EQ(Teach(), each.TaughtAfterwards);
        EnterNextLevel();
        EXPECT_EQ(Teach(), each.TaughtInTheNextLevel);
        EXPECT_FALSE(game.Get<TutorialController>().IsActive());
    }
}

} // namespace
