/*
 * Plays flow graphs loaded from asset files and checks what their steps say in each advance. The
 * small actions and conditions defined here get a shared Stage injected: they write words to it,
 * wait for its event or read its flag, and the tests steer them through the same object. Play
 * loads, injects and starts a graph; Advance then runs it once and hands back the words of that
 * advance alone. The end of a graph is added to the same text, so one string shows both order and
 * outcome.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/inject/Builder.h"
#include "engine/scene/FlowGraphOwner.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"

#include <filesystem>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

/// What the lesson's steps do and wait for.
class Stage
{
public:
    std::string Said;
    Event<> Touched;
    // While null, conditions go by the value the graph holds.
    bool* Hurry = nullptr;

    void Say(const std::string& text) { Said += (Said.empty() ? "" : " ") + text; }
};

class Say : public FlowAction
{
public:
    FlowValue<std::string> Text;

    void Construct(Stage& value) { stage = &value; }

    void OnStart() override
    {
        // Ends in the same call, so the graph can go on to the next step within one advance.
        stage->Say(Read(Text));
        End();
    }

private:
    Stage* stage = nullptr;

    BOOST_DESCRIBE_CLASS(Say, (FlowAction), (Text), (), ())
};

class WaitForTouch : public FlowAction
{
public:
    void Construct(Stage& value) { stage = &value; }

    void OnStart() override
    {
        // The action stays running until the event is raised. The words of what follows appear
        // with the next Advance.
        touch = stage->Touched.Subscribe([this] { End(); });
    }

    void OnStop(bool interrupted) override
    {
        // Runs after a normal end as well as an interruption, so a later touch can't end an action
        // that no longer runs.
        touch.Reset();
        if (interrupted) stage->Say("(interrupted)");
    }

private:
    Stage* stage = nullptr;
    Subscription touch;

    BOOST_DESCRIBE_CLASS(WaitForTouch, (FlowAction), (), (), ())
};

class IsSet : public FlowCondition
{
public:
    FlowValue<bool> Flag;

    void Construct(Stage& value) { stage = &value; }

    bool Check() override
    {
        // Goes through the graph's value instead of returning the flag directly, so that writing
        // from a step is tested along with reading.
        if (stage->Hurry) Write(Flag, *stage->Hurry);
        return Read(Flag);
    }

private:
    Stage* stage = nullptr;

    BOOST_DESCRIBE_CLASS(IsSet, (FlowCondition), (Flag), (), ())
};

/// The first time it starts the whole graph anew.
class StartAgain : public FlowAction
{
public:
    void OnStart() override
    {
        // The step object outlives the restart and remembers it, or the graph would start anew
        // forever. The first time it returns without End, as the new run takes over.
        if (!std::exchange(hasStarted, true)) return Owner().StartBehaviour();
        End();
    }

private:
    bool hasStarted = false;

    BOOST_DESCRIBE_CLASS(StartAgain, (FlowAction), (), (), ())
};

class FlowGraphTests : public testing::Test
{
protected:
    FlowGraphTests()
    {
        // Graph files name their steps by type, so these have to be known before Play loads one.
        RegisterSceneTypes(types);
        types.Add<Say>();
        types.Add<WaitForTouch>();
        types.Add<IsSet>();
        types.Add<StartAgain>();
    }

    FlowGraphOwner& Play(std::string_view graph)
    {
        auto& owner = Scenes::Current().Active().Create("Lesson").Add<FlowGraphOwner>();
        owner.Graph = assets.Load<FlowGraph>(graph);
        // The steps belong to the graph, so it has to be set first. They need their Stage before
        // they start, as OnStart uses it without a check.
        for (FlowStep* step : owner.Steps())
            step->Inject(scope);
        owner.StartBehaviour();
        end = owner.Finished.Subscribe([this](bool success) { stage.Say(success ? "(success)" : "(failure)"); });
        return owner;
    }

    std::string Advance(FlowGraphOwner& owner)
    {
        owner.Advance();
        // Empties the text, so that each expectation sees one advance only.
        return std::exchange(stage.Said, {});
    }

    Application application;
    TypeRegistry types;
    Assets assets{types, {std::filesystem::path("tests/engine/scene/Flow")}};
    Stage stage;
    // Built from the application and the stage, so it has to be declared after both.
    Scope& scope = application.Services().CreateChild([this](Builder& builder) { builder.Use(std::ref(stage)); });
    Subscription end;
};

TEST_F(FlowGraphTests, ActionsWaitAndStatesFollow)
{
    FlowGraphOwner& owner = Play("Lesson");
    EXPECT_EQ(Advance(owner), "hello");
    EXPECT_EQ(Advance(owner), "");
    stage.Touched.Raise();
    // The first touch ends the wait after the greeting; a second wait follows "bye", and the touch
    // after it ends the graph.
    EXPECT_EQ(Advance(owner), "nothing bye");
    stage.Touched.Raise();
    EXPECT_EQ(Advance(owner), "(success)");
    EXPECT_FALSE(owner.IsRunning());
}

TEST_F(FlowGraphTests, AConditionInterruptsWhatStillRuns)
{
    FlowGraphOwner& owner = Play("Lesson");
    EXPECT_EQ(Advance(owner), "hello");
    bool hurry = true;
    stage.Hurry = &hurry;
    EXPECT_EQ(Advance(owner), "(interrupted) quick bye");
    Destroy(owner);
    application.Step(0.02);
    // Comes from the wait after "bye", as Advance has emptied the text. Destroying the owner
    // interrupts the running step but reports neither success nor failure.
    EXPECT_EQ(stage.Said, "(interrupted)");
}

TEST_F(FlowGraphTests, AnActionThatStartsTheGraphAnewIsTheLastOfItsState)
{
    // The first state speaks, restarts the graph and speaks again; this time StartAgain ends and
    // the second state follows, all in one advance.
    EXPECT_EQ(Advance(Play("Again")), "first first second (success)");
}

TEST_F(FlowGraphTests, ACircleEndsWithAnError)
{
    const LogCapture log;
    // Advance has to return here: a circle of states that never wait would otherwise keep it busy
    // forever.
    EXPECT_EQ(Advance(Play("Circle")), "(failure)");
    EXPECT_TRUE(log.Contains("runs in a circle"));
}

TEST_F(FlowGraphTests, AnErrorTellsWhichStepFailed)
{
    const LogCapture log;
    EXPECT_EQ(Advance(Play("Unknown")), "(failure)");
    EXPECT_TRUE(log.Contains("Say has failed in the state \"Greet\"."));
}

TEST_F(FlowGraphTests, AGraphWithoutStatesIsRefused)
{
    FlowGraphOwner& owner = Scenes::Current().Active().Create("Empty").Add<FlowGraphOwner>();
    owner.Graph = std::make_shared<FlowGraph>();
    // Asking for the steps of an empty graph is allowed; only starting it throws.
    EXPECT_TRUE(owner.Steps().empty());
    EXPECT_THROW(owner.StartBehaviour(), InvalidOperationError);
}

TEST_F(FlowGraphTests, TheLessonHasNoFaults)
{
    // Has to be set before the check. ADD_FAILURE doesn't end the test, so one run can list
    // several faults.
    assets.OnFault = [](const AssetFault& fault) { ADD_FAILURE() << fault.ToText(); };
    assets.CheckAll();
}

} // namespace
