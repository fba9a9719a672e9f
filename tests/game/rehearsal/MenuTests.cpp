#include "game/campaign/StartGameplayScreen.h"
#include "game/campaign/menu/BottomMenu.h"
#include "game/hud/GameplayScreen.h"
#include "game/pvp/screens/PvpLockedPopup.h"
#include "game/rehearsal/Thumb.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

TEST(Menus, OpenNothingWhileABattleBegins)
{
    PlayedGame game;
    game.BeginAndLoad();
    game.Play(3);
    auto& frame = game.Get<UIFrame>();
    auto& menu = game.Get<BottomMenuViewModel>();
    const Thumb thumb{Token()};
    UIView& start = *frame.Find<StartGameplayScreen>();
    EXPECT_TRUE(frame.Find<BottomMenu>()->IsVisible());
    EXPECT_TRUE(menu.BattleButton.Value()->IsSelected.Value());

    game.application.Finish(thumb.TapAsync(*frame.Find<BottomMenu>(), "Bar/Tabs/Duels"));
    EXPECT_EQ(game.WaitFor<PvpLockedPopup>()->UnlockLevel.Value(), 3);
    game.Play(3);
    EXPECT_EQ(frame.Current(), &start);

    auto model = game.Get<UIFrame>().Path().back().ViewModel;
    auto& startModel = dynamic_cast<StartGameplayScreenViewModel&>(*model);
    startModel.StartGameplay.Execute();
    EXPECT_FALSE(start.TakesTouches());
    EXPECT_FALSE(frame.Find<BottomMenu>()->TakesTouches());
    game.Play(3);
    ASSERT_EQ(frame.Current(), frame.Find<GameplayScreen>());
    EXPECT_TRUE(frame.Current()->TakesTouches());
    EXPECT_FALSE(frame.Find<BottomMenu>()->IsVisible());
}

} // namespace
