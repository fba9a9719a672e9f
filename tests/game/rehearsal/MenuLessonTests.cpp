/*
 * Checks when the lessons of the menu complete, when they decline, and which control they point at
 * for a player in a given state. A test sets coins, cards, learnt lessons and the open window,
 * then teaches one lesson briefly and reads its answer as a string. Each lesson is stopped again
 * before the answer is returned, so the same test can change the state and ask once more. The
 * order of these steps matters, because they all act on one running game.
 */
#include "engine/ui/Button.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointers.h"
#include "game/campaign/menu/BottomMenu.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/save/SaveData.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelScope.h"
#include "game/meta/cards/ProjectileCardsService.h"
#include "game/rehearsal/Thumb.h"
#include "game/tutorials/TutorialController.h"
#include "game/tutorials/controls/Guidance.h"
#include "tests/game/app/PlayedGame.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// A player who can already do something, and has learnt only what the test says.
class MenuLessons : public testing::Test
{
protected:
    MenuLessons()
    {
        game.BeginAndLoad();
        game.Play(3);
        SetCoins(0);
    }

    /// "Completed" or "Declined" at once, or the control that it points at.
    std::string Teach(std::string_view lesson)
    {
        const Scene& level = game.Get<LevelLoader>().GetScene();
        // The flow gets the services of the current level, so they are looked up anew at each
        // call.
        Scope& services = SceneUtils::TryGetRootComponent<LevelScope>(level)->Services();
        const auto model = Assets::Current().Load<TutorialFlow>(fmt::format("Tutorials/{}", lesson));
        // A fresh instance each time, so nothing that an earlier attempt kept in its fields can
        // affect this one.
        const Ref<TutorialFlow> flow = Instantiate(model, {.Services = &services});
        CancellationSource patience;
        const Task<LessonEnd> taught = flow->TeachAsync(patience.GetToken());
        // Long enough for a lesson either to end or to light its control.
        game.Play(0.2);
        std::string answer = "nothing";
        // Whatever isn't Completed is called "Declined" here, a failed lesson too.
        if (taught.IsDone())
            answer = taught.Result() == LessonEnd::Completed ? "Completed" : "Declined";
        else if (const GenericControl* control = ControlsRegistry::Current().FindPointedAt())
            answer = control->Id();
        // A lesson that points at a control is still waiting for the touch. It is stopped and
        // given a moment to take its pointer away, or the next call could find the control of this
        // one.
        patience.Cancel();
        game.Play(0.1);
        EXPECT_FALSE(ControlsRegistry::Current().FindPointedAt());
        return answer;
    }

    void SetCoins(int amount) { game.Get<InventoryStorage>().Set(ItemType::SoftCurrency, amount, "test"); }

    // Loads a save that has this lesson alone. The tests rely on it replacing what was learnt
    // before, and pass an empty id to forget everything.
    void Learn(const std::string& id)
    {
        SaveData data;
        data.Tutorial.Completed.Add(id);
        game.Get<TutorialController>().Load(data);
    }

    void OpenTab(const std::string& tab)
    {
        const Thumb thumb(game.application.ExitToken());
        game.application.Finish(thumb.TapAsync(*game.Get<UIFrame>().Find<BottomMenu>(), "Bar/Tabs/" + tab));
        // Lets the window finish its entrance before a lesson looks at it.
        game.Play(2);
    }

    HangarVehicleViewModel& Vehicle() { return *game.Get<HangarScreenViewModel>().SelectedVehicle.Value(); }

    PlayedGame game;
};

TEST_F(MenuLessons, ImproveTheTank)
{
    const auto teach = [this] { return Teach("VehicleUpgradeTutorial"); };
    EXPECT_EQ(teach(), "Declined") << "he can't pay";
    SetCoins(10000);
    EXPECT_EQ(teach(), "MainMenu/Hangar");
    // The other way to learn about improvements counts too, although the tank itself is untouched.
    Learn("UpgradeTutorial");
    EXPECT_EQ(teach(), "Completed") << "who has improved shells knows how";
    Learn("");
    OpenTab("Hangar");
    EXPECT_EQ(teach(), "Declined") << "he has found it himself";
    Vehicle().Upgrade.Execute();
    EXPECT_EQ(teach(), "Completed");
}

TEST_F(MenuLessons, FillTheSecondSlot)
{
    const auto teach = [this] { return Teach("EquipTutorial"); };
    // Without a second projectile there would be nothing to put into the slot.
    game.Get<ProjectileCardsService>().AddCards("Volley", 5, "test");
    Learn("TankUpgradeTutorial");
    EXPECT_EQ(teach(), "Declined") << "not from the start window";
    OpenTab("Hangar");
    EXPECT_EQ(teach(), "Hangar/Slot/1");
    Learn("");
    EXPECT_EQ(teach(), "Declined") << "first things first";
    Learn("TankUpgradeTutorial");
    // Slots count from zero, so this is the second one, the same that "Hangar/Slot/1" names.
    Vehicle().OpenProjectileSlot.Execute(1);
    game.Play(1);
    EXPECT_EQ(teach(), "Declined") << "he is choosing already";
    // While he chooses, these controls have to be registered, or a lesson couldn't point at them.
    for (const char* control : {"Hangar/Interaction/EquipWidget", "Hangar/SelectionClose"})
        EXPECT_TRUE(ControlsRegistry::Current().Find(control)) << control;
    game.Get<HangarScreenViewModel>().ProjectileSelection.Value()->Equipment.Value()->Equip.Execute();
    game.Play(1);
    EXPECT_EQ(teach(), "Completed");
}

TEST_F(MenuLessons, ImproveTheShell)
{
    const auto teach = [this] { return Teach("ProjectileUpgradeTutorial"); };
    SetCoins(10000);
    Learn("TankUpgradeTutorial");
    EXPECT_EQ(teach(), "Declined") << "no cards";
    // Coins alone weren't enough a moment ago; with the cards the lesson begins and leads from
    // window to window.
    game.Get<ProjectileCardsService>().AddCards("Shell", 100, "test");
    EXPECT_EQ(teach(), "MainMenu/Ammo");
    OpenTab("Hangar");
    EXPECT_EQ(teach(), "Hangar/Back");
    // The hangar was only a detour; the lesson pointed at its way back, and the test now takes it.
    game.Get<HangarScreenViewModel>().Close.Execute();
    game.Play(1);
    OpenTab("Ammo");
    EXPECT_EQ(teach(), "Ammo/Projectile/Shell");

    ControlsRegistry::Current().Find("Ammo/Projectile/Shell")->Get<Button>()->Press();
    game.Play(1);
    // Guidance is made directly here, with a button to light and a body that has to stay in front
    // of the fade. It must live until the hit test is done.
    const Guidance guidance(game.Get<UIFrame>(), game.Get<IViewFactory>(), {"AmmoPopup/Upgrade", "AmmoPopup/Body"});
    game.Play(0.3);
    const RectTransform& popup = ControlsRegistry::Current().Find("AmmoPopup/Body")->Element();
    const std::vector<ElementHit> hits = Pointers::Current().HitTest(popup.ScreenRect().Center());
    // The first hit is the topmost one. It has to belong to the popup; if it were the fade, the
    // popup would be covered and its button out of reach.
    EXPECT_TRUE(!hits.empty() && hits.front().Element->Element().IsBelow(popup)) << "the fade lies above it";
}

} // namespace
