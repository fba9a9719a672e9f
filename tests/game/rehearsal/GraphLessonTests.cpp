/*
 * Plays authored lessons in a running game and checks that they lead the player to the right
 * buttons and let go of him afterwards. Read loads a lesson's graph, Teach hands it to a flow
 * controller and returns the running task, and WaitForHand and Touch play the pupil. Controls and
 * screens are shared by the whole game, so each test ends by making sure that nothing stays
 * locked, highlighted or covered.
 */
#include "engine/data/TypeRegistry.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"
#include "game/rehearsal/Thumb.h"
#include "game/tutorials/controls/Guidance.h"
#include "game/tutorials/flows/FSMFlowController.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

class GraphLessons : public testing::Test
{
protected:
    GraphLessons()
    {
        game.BeginAndLoad();
        game.Play(3);
    }

    // The authored graph comes from an Assets object that ends with this call. Its variables and
    // states are therefore put into a graph of its own, which the lesson can keep.
    static std::shared_ptr<FlowGraph> Read(std::string_view file)
    {
        Assets files(TypeRegistry::Current(), {"tests/game/rehearsal/Lessons"}); // only now: the game has its own
        const auto authored = files.Load<FlowGraph>(file);
        const auto graph = std::make_shared<FlowGraph>();
        graph->Variables = authored->Variables;
        graph->States = authored->States;
        return graph;
    }

    // The graph has to be in place and Construct called before the teaching begins. The lesson
    // runs on while the test plays, and ends early if the token is cancelled.
    Task<LessonEnd> Teach(std::string_view file, Token token = {})
    {
        SceneObject& lesson = Scenes::Current().Permanent().Create("Lesson");
        lesson.Add<FlowGraphOwner>().Graph = Read(file);
        auto& flow = lesson.Add<FSMFlowController>();
        flow.Construct(game.Get<Scope>(), game.Get<UIFrame>(), game.Get<IViewFactory>());
        return flow.TeachAsync(std::move(token));
    }

    /// Null after ten seconds without a hand.
    GenericControl* WaitForHand()
    {
        // A hand alone isn't enough: while the frame takes no input, a touch would be lost.
        const auto isReady = [] {
            return PlayedGame::Get<UIFrame>().IsInteractable.Value() && ControlsRegistry::Current().FindPointedAt();
        };
        for (int i = 0; i < 100 && !isReady(); i++)
            game.Play(0.1);
        return ControlsRegistry::Current().FindPointedAt();
    }

    void Touch(GenericControl& control)
    {
        // Waits for as long as the button is closed to touches, with no limit. The touch then goes
        // through a Thumb, like a player's, instead of executing the command directly.
        while (!control.Get<Button>()->IsInteractable())
            game.Play(0.1);
        game.application.Finish(Thumb(game.application.ExitToken()).TouchAsync(control.Element(), 0.1f));
        game.Play(0.1);
    }

    // Looks for the dark cover first, then for any control that is still locked or highlighted.
    static bool IsAnythingHeldBack()
    {
        const auto* fade = PlayedGame::Get<UIFrame>().Find<TutorialFadeScreen>();
        return (fade && fade->IsVisible()) || ControlsRegistry::Current().FindIf([](const GenericControl& control) {
            return control.IsLocked() || control.IsHighlighted();
        });
    }

    PlayedGame game;
};

TEST_F(GraphLessons, LeadToTheFirstUpgrade)
{
    // Plenty of money, so that the upgrade the lesson asks for can be bought.
    game.Get<InventoryStorage>().Set(ItemType::SoftCurrency, 10000, "test");
    const Task<LessonEnd> lesson = Teach("Upgrade");
    using Step = std::pair<const char*, const char*>;
    // For each step, the control that the hand must point at and another that must be locked
    // meanwhile.
    for (const auto& [asked, locked] :
         {Step("MainMenu/Hangar", "MainMenu/Shop"), Step("Hangar/UpgradeSoft", "Hangar/Back")})
    {
        GenericControl* control = WaitForHand();
        ASSERT_TRUE(control) << asked;
        EXPECT_EQ(control->Id(), asked);
        EXPECT_TRUE(ControlsRegistry::Current().Find(locked)->IsLocked());
        Touch(*control);
    }
    EXPECT_EQ(game.application.Finish(lesson), LessonEnd::Completed);
    const auto& vehicles = game.Get<PlayerVehicleDataManager>();
    // The lesson could end without the purchase; the progress shows that the upgrade was really
    // made.
    EXPECT_EQ(vehicles.GetVehicleProgress(vehicles.Current().Value().Id).Step, 1);
    EXPECT_FALSE(IsAnythingHeldBack());
}

TEST_F(GraphLessons, HoldNobodyForLong)
{
    const Task<LessonEnd> endless = Teach("Nowhere");
    game.Play(1);
    EXPECT_TRUE(IsAnythingHeldBack());
    // Nobody touches anything here, so the lesson has to give up by itself. Were it to wait
    // forever, Finish would not get its result.
    EXPECT_EQ(game.application.Finish(endless), LessonEnd::Failed);
    EXPECT_FALSE(IsAnythingHeldBack());

    CancellationSource level;
    const Task<LessonEnd> stopped = Teach("Upgrade", level.GetToken());
    // The lesson is stopped in the middle of a step, while controls are held.
    ASSERT_TRUE(WaitForHand());
    level.Cancel();
    // Gives the cancelled lesson time to let go before the checks.
    game.Play(0.1);
    EXPECT_TRUE(stopped.IsCancelled());
    EXPECT_FALSE(IsAnythingHeldBack());
}

} // namespace
