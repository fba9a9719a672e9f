/*
 * Drives the menus of a running game by taps, commands and view models, and checks that a player
 * can always get on: no window opens over a beginning battle, a failing popup or tab doesn't block
 * the next, and every way in has a way out. Most tests share a fixture that has loaded the game
 * and then let time pass in small steps, because windows and commands finish only while the game
 * plays. The last test renders offscreen and compares colours behind the windows while one follows
 * another.
 */
#include "engine/core/Errors.h"
#include "engine/render/Graphics.h"
#include "game/campaign/LevelStartCommandQueue.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/campaign/menu/BottomMenu.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hangar/ammo/AmmoScreen.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/hud/GameplayScreen.h"
#include "game/levels/IPreBattle.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelScope.h"
#include "game/levels/LoadLevelCommands.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/pvp/PvpService.h"
#include "game/pvp/screens/OpenPvpCommand.h"
#include "game/pvp/screens/PvpLockedPopup.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/rehearsal/MenuWalk.h"
#include "game/rehearsal/Thumb.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

class Menus : public testing::Test
{
protected:
    Menus() { game.BeginAndLoad(); }

    PlayedGame game;
};

TEST_F(Menus, OpenNothingWhileABattleBegins)
{
    game.Play(3);
    auto& frame = game.Get<UIFrame>();
    auto& menu = game.Get<BottomMenuViewModel>();
    // An empty token, so nothing cancels these taps.
    const Thumb thumb{Token()};
    UIView& start = *frame.Find<StartGameplayScreen>();
    EXPECT_TRUE(frame.Find<BottomMenu>()->IsVisible());
    EXPECT_TRUE(menu.BattleButton.Value()->IsSelected.Value());

    game.application.Finish(thumb.TapAsync(*frame.Find<BottomMenu>(), "Bar/Tabs/Duels"));
    EXPECT_EQ(game.WaitFor<PvpLockedPopup>()->UnlockLevel.Value(), 3);
    game.Play(3);
    // The popup was the only answer to the tap: the start window is still the current one.
    EXPECT_EQ(frame.Current(), &start);

    // A shared pointer of its own keeps the view model alive while the start window is being left.
    auto model = game.Get<UIFrame>().Path().back().ViewModel;
    auto& startModel = dynamic_cast<StartGameplayScreenViewModel&>(*model);
    startModel.StartGameplay.Execute();
    // Checked before any frame has passed: touches must be off from the very command, or a quick
    // second tap could still open a window.
    EXPECT_FALSE(start.TakesTouches());
    EXPECT_FALSE(frame.Find<BottomMenu>()->TakesTouches());
    game.Play(3);
    // Stops the test here, since the following lines make sense only in the battle.
    ASSERT_EQ(frame.Current(), frame.Find<GameplayScreen>());
    EXPECT_TRUE(frame.Current()->TakesTouches());
    EXPECT_FALSE(frame.Find<BottomMenu>()->IsVisible());
}

TEST_F(Menus, ShowTheNextPopupWhenOneFailsAtOnce)
{
    // Throws straight from the call, before there is a task that could carry the error.
    struct Broken : IAsyncCommand
    {
        Task<> ExecuteAsync() override { throw InvalidOperationError("Scripted"); }
    };

    struct Next : IAsyncCommand
    {
        Task<> ExecuteAsync() override
        {
            IsShown = true;
            return {};
        }

        bool IsShown = false;
    };

    game.Play(3);
    // Kept in a variable, because the test asks it afterwards whether its turn came.
    const auto next = std::make_shared<Next>();
    const Task<> all = game.Get<LevelStartCommandQueue>().RunAsync({std::make_shared<Broken>(), next}, {});
    game.Play(1);
    ASSERT_TRUE(all.IsDone());
    all.Result(); // otherwise the level is loaded again, for ever
    EXPECT_TRUE(next->IsShown);
}

TEST_F(Menus, OpenOtherTabsWhenOneFails)
{
    game.Play(3);
    auto& frame = game.Get<UIFrame>();
    auto& menu = game.Get<BottomMenuViewModel>();
    // With its window gone, the Ammo tab has nothing to show and its click must end in an error.
    Destroy(frame.Find<AmmoScreen>()->Object());
    game.Play(1);
    menu.AmmoButton.Value()->Click.Execute();
    game.Play(1);
    // Proves that the failure has really happened; without it the next click would show nothing.
    EXPECT_TRUE(game.log.Contains("No view of the class AmmoScreen is registered."));
    menu.HangarButton.Value()->Click.Execute();
    EXPECT_TRUE(game.WaitFor<HangarScreen>());
}

TEST_F(Menus, OfferNoListOfTanksThatIsOpen)
{
    game.WaitFor<StartGameplayScreen>();
    // Duels have to be unlocked, or the second check would get the locked popup instead of the
    // window.
    game.Get<PlayerProgressionDataManager>().SetLevel(game.Get<PvpService>().GetUnlockLevel());
    const Thumb thumb{Token()};
    // The button that opens the list must be out of reach while the list is open, and within reach
    // again once it is closed.
    const auto check = [&](const Task<>& opening) {
        game.application.Finish(opening);
        UIView& window = *game.Get<UIFrame>().Current();
        game.application.Finish(thumb.TapAsync(window, "Tanks"));
        game.Play(1);
        EXPECT_FALSE(thumb.CanTap(window, "Tanks")) << window.Name();
        game.application.Finish(thumb.TapAsync(window, "TankSelection/Buttons/SelectionClose"));
        game.Play(1);
        EXPECT_TRUE(thumb.CanTap(window, "Tanks")) << window.Name();
    };
    auto& commands = game.Get<CommandsFactory>();
    check(commands.Create<OpenHangarCommand>()->ExecuteAsync());
    check(commands.Create<OpenPvpCommand>()->ExecuteAsync());
}

/// Into every window by touches alone, and out of it again.
TEST_F(Menus, LeaveAThumbAWayBackFromEverywhere)
{
    game.Play(2);
    std::string stage;
    const Token exit = game.application.ExitToken();
    const auto listen = [&](std::string_view reached) { stage = reached; };
    // Both walkers report through the same listener, so the last stage is known wherever the walk
    // gets stuck.
    const auto way = std::make_shared<CampaignWay>(exit, listen);
    const auto menus = std::make_shared<MenuWalk>(exit, listen);
    // The closure is a temporary that is gone after this line. Taking itself by value moves the
    // captures into the coroutine, which needs them until the walk ends.
    const Task<> walk = [way, menus](this auto) -> Task<> {
        co_await way->PlayLevelAsync(); // some of them come after the first victory
        co_await way->ReachStartAsync();
        co_await menus->WalkAsync();
    }();
    // At most 300 seconds on the unscaled clock, so a walk that is stuck ends as a failure instead
    // of a hang.
    for (double end = 300; !walk.IsDone() && Clock::Current().UnscaledNow() < end;)
        game.Play(0.1);
    ASSERT_TRUE(walk.IsDone()) << "stuck after " << stage;
    // Rethrows what stopped the walk; a task that failed is done as well.
    walk.Result();
    // One entry is left when all windows that were opened have been closed again.
    EXPECT_EQ(game.Get<UIFrame>().Path().size(), 1U);
}

/// It would take no answer, and there is no other way out.
TEST_F(Menus, DontLeadBackToANewLevelThatWasCovered)
{
    // Enough experience for a new level, whose window then comes by itself.
    game.Get<PlayerProgressionDataManager>().AddExperience(1000);
    game.WaitFor<PlayerLevelUpScreen>();
    // Covers the new level's window with the hangar, which is closed again right away.
    game.Get<CommandsFactory>().Create<OpenHangarCommand>()->Execute();
    game.WaitFor<HangarScreen>()->Close.Execute();
    game.Play(1);
    EXPECT_EQ(game.Get<UIFrame>().Current()->Name(), "StartGameplayScreen");
}

/// The load hides the popup before it ends the level.
TEST_F(Menus, DontWaitInALevelThatIsLeftBehindAPopup)
{
    game.Get<PlayerProgressionDataManager>().AddExperience(1000);
    game.WaitFor<PlayerLevelUpScreen>();
    const auto level = SceneUtils::TryGetRootComponent<LevelScope>(game.Get<LevelLoader>().GetScene());
    // Remembers a single true, however briefly it lasts; asking only at the end would miss it.
    bool hasWaited = false;
    const Subscription heard =
        level->Services().Get<IPreBattle>().IsPreBattleReady().Subscribe([&](bool isReady) { hasWaited |= isReady; });
    // Leaves while the popup is still open, which is the moment in question.
    game.Get<CommandsFactory>().Create<LoadNextLevelCommand>()->Execute();
    game.Play(3);
    EXPECT_FALSE(hasWaited);
    EXPECT_TRUE(game.WaitFor<PlayerLevelUpScreen>()) << "it is asked in the next one";
}

TEST_F(Menus, StartABattleAtTheSecondTouchWhenACallHasTakenTheFirst)
{
    std::string stage;
    const auto way =
        std::make_shared<CampaignWay>(game.application.ExitToken(), [&](std::string_view reached) { stage = reached; });
    const Task<> level = way->PlayLevelAsync();
    // At most 600 frames, that is ten seconds, until the way reports that it reaches for the start
    // button.
    for (int frame = 0; stage != "start" && frame < 600; frame++)
        game.Play(1 / 60.0);
    game.Play(0.05); // the finger is down
    // Losing the focus takes the touch away in the middle, as a phone call would.
    game.application.SetFocus(false);
    game.application.SetFocus(true);
    game.Play(0.2);
    EXPECT_EQ(game.Get<UIFrame>().Current()->Name(), "StartGameplayScreen");
    // The lost touch must neither start the battle nor leave the window locked.
    EXPECT_TRUE(game.Get<UIFrame>().Current()->IsInteractable());
    // Time for the way to touch again and for the battle to open.
    game.Play(10);
    EXPECT_EQ(game.Get<UIFrame>().Current()->Name(), "GameplayScreen") << "stuck after " << stage;
}

/// Behind a window that leaves one sees what was there before, until the next one comes; behind one that has covered
/// all of it, only the next scene, if there is any. The hangar comes with its vehicle.
TEST(MenuPictures, FollowEachOtherWithoutAGap)
{
    PlayedGame game({{"display", "offscreen"}, {"size", "180x320"}});
    // Frames are drawn only where colours are compared; loading and settling go without, which
    // saves time.
    bool& draws = Graphics::Current().DrawsFrames;
    draws = false;
    game.BeginAndLoad();
    game.Get<PlayerProgressionDataManager>().SetLevel(3); // opens duels
    game.WaitFor<StartGameplayScreen>();
    auto& frame = game.Get<UIFrame>();
    const Thumb thumb{Token()};
    const auto lookBehind = [] { return CaptureFrame().Average(70, 180, 40, 30); }; // no control stands there
    // The largest difference of the three channels decides: 0.50 and 0.56 are alike, 0.50 and 0.58
    // are not.
    const auto isLike = [](Color a, Color b) {
        return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)}) < 0.07f;
    };
    // Returns in the first frame in which another window is current, so the pictures of the change
    // itself can still be looked at. Any name but "Menu" means the window that is open now.
    const auto press = [&](const std::string& view, const std::string& button) {
        UIView& pressed = view == "Menu" ? *frame.Find<BottomMenu>() : *frame.Current();
        const Ref<UIView> old = frame.Current();
        game.application.Finish(thumb.TapAsync(pressed, button));
        while (frame.Current() == old.Get())
            game.application.Step(1.0 / 60);
    };

    // Lets all movement end unseen, then draws one picture of the result.
    const auto settle = [&] {
        draws = false;
        game.Play(1);
        draws = true;
        game.application.Redraw();
    };

    // An empty Back leaves the window open, and the next way begins there. That is how Ammo comes
    // to follow a shop that covers everything.
    struct Way
    {
        std::string View, Button, Back;
        bool HasScene = false, IsCovered = false; // the window that leaves covers all
    };

    for (const Way& way :
         {Way{"Start", "Settings", "Close"}, Way{"Menu", "Bar/Tabs/Shop", "Close"},
          Way{"Menu", "Bar/Tabs/Hangar", "Back", true}, Way{"Menu", "Bar/Tabs/Shop", ""},
          Way{"Menu", "Bar/Tabs/Ammo", "", false, true}, Way{"Menu", "Bar/Tabs/Hangar", "Back", true, true},
          Way{"Menu", "Bar/Tabs/Duels", "", true}, Way{"Duels", "Find", ""}})
    {
        SCOPED_TRACE(way.Button);
        settle();
        Color before = lookBehind();
        press(way.View, way.Button);
        // Until the new window is active the picture must stay as it was. If the old window covers
        // all, its own movement changes the picture, so only the last one before the change is
        // kept.
        for (; !frame.Current()->IsActive(); game.application.Step(1.0 / 60))
            if (way.IsCovered)
                before = lookBehind();
            else
                ASSERT_TRUE(isLike(lookBehind(), before));
        const Color first = lookBehind();
        settle();
        // A scene must stand complete in the first picture of its window, vehicle included, and
        // not fill up later.
        if (way.HasScene) EXPECT_TRUE(isLike(first, lookBehind()));
        // Once the covering window has gone, the last picture before the change shows the new
        // scene already, or black if there is none.
        if (way.IsCovered) EXPECT_TRUE(isLike(before, way.HasScene ? lookBehind() : Color(0, 0, 0)));
        draws = false;
        if (!way.Back.empty()) press("", way.Back);
    }
}

} // namespace
