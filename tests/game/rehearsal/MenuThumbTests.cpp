/*
 * Plays a thumb that taps the tabs of the menu bar at random while transitions take random time or
 * throw, popups appear and touches are blocked. In each frame the selected tab must match the base
 * window. After each burst the thumb rests, and the window wished for last must be open and
 * usable. All chance comes from one seed, so a failing run can be repeated with it.
 */
#include "engine/async/Waits.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Transition.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/campaign/menu/BottomMenu.h"
#include "game/hangar/ammo/AmmoScreen.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/hud/items/CurrencyPanelVisibility.h"
#include "game/shop/screen/ShopScreen.h"
#include "tests/game/app/PlayedGame.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// Takes its time, or fails at any moment.
class MoodyTransition : public Transition
{
public:
    using DescribedAs = Transition;

    // Shared by all windows: Running counts the transitions under way, and Mood has to be seeded
    // before the first of them starts.
    inline static int Running = 0, Failures = 0;
    inline static Random Mood{1};

    Task<> Animate() override
    {
        Running++;
        EXPECT_EQ(Running, 1) << "two windows move at once";
        // The count goes down on an error as well; otherwise one failed transition would make all
        // later ones look like two at once.
        return Finally(MoveAsync(), [] { Running--; });
    }

private:
    Task<> MoveAsync()
    {
        // Fails before any wait, later only after it, so both the start and the middle of a change
        // are put to the test.
        if (Mood.Double() < 0.1) Fail();
        // Three times in ten there is no wait at all and the window is there at once. DestroyToken
        // ends the wait along with the transition's object.
        if (Mood.Double() < 0.7) co_await Delay(Mood.Double() * 0.6, DestroyToken(), Time::Unscaled);
        if (Mood.Double() < 0.1) Fail();
    }

    static void Fail()
    {
        Failures++;
        throw InvalidOperationError("A moody window.");
    }
};

class Note : public Popup<ViewModel>
{};

/// Taps tabs faster than windows can come, while popups and blocks get in his way.
class RestlessThumb
{
public:
    explicit RestlessThumb(std::uint64_t seed) : random(seed)
    {
        MoodyTransition::Mood = Random(seed);
        game.BeginAndLoad();
        game.Play(3);
        // The shop isn't there until somebody opens it, but its transitions have to be replaced
        // before the first tap.
        FindOrCreate<ShopScreen>(Frame(), game.Get<IViewFactory>());
        // Showing and hiding share one component, so a window that is called back while it leaves
        // uses the same one.
        for (const Tab& tab : Tabs())
            tab.Window->ShowTransition = tab.Window->HideTransition = tab.Window->Object().Add<MoodyTransition>();
        note = Scenes::Current().Active().Create("Note").Add<Note>();
        Frame().Register(*note);
        // Listens to what the bar has accepted, not to what was tapped, since a tap may come to
        // nothing.
        picks = Menu().Picked.Subscribe([this](BottomMenuTab tab) { wish = tab; });
    }

    void Play(int bursts)
    {
        // Ends at the first failure, because later bursts would only repeat it.
        for (int i = 0; i < bursts && !testing::Test::HasFailure(); i++)
            Burst();
        // A run without any failed transition would have proved too little.
        EXPECT_GT(MoodyTransition::Failures, 0);
    }

private:
    static UIFrame& Frame() { return PlayedGame::Get<UIFrame>(); }

    static BottomMenuViewModel& Menu() { return PlayedGame::Get<BottomMenuViewModel>(); }

    struct Tab
    {
        BottomMenuTab Name;
        UIView* Window;
        MainMenuButtonViewModel* Button;
    };

    // Looked up again at each call, so no pointer is kept from one frame to the next.
    static std::vector<Tab> Tabs()
    {
        const auto tab = [](BottomMenuTab name, UIView* window, const auto& button) {
            return Tab{name, window, button.Value().get()};
        };
        return {tab(BottomMenuTab::Shop, Frame().Find<ShopScreen>(), Menu().ShopButton),
                tab(BottomMenuTab::Ammo, Frame().Find<AmmoScreen>(), Menu().AmmoButton),
                tab(BottomMenuTab::Battle, Frame().Find<StartGameplayScreen>(), Menu().BattleButton),
                tab(BottomMenuTab::Hangar, Frame().Find<HangarScreen>(), Menu().HangarButton)};
    }

    bool Chance(double share) { return random.Double() < share; }

    void Burst()
    {
        wish.reset();
        bool isDisturbed = false;
        // Between one frame and a second and a half, so some bursts end while windows still move.
        for (int frames = random.Range(1, 90); frames > 0; frames--)
        {
            if (Chance(0.2)) Tap();
            if (Chance(0.01)) isDisturbed |= Disturb();
            Step();
        }
        Settle(isDisturbed);
    }

    void Tap()
    {
        const UIView& bar = *Frame().Find<BottomMenu>();
        // The click goes straight to the view model, so the bar's own lock has to be respected
        // here. The upper bound of Range is left out, which gives the indices 0 to 3.
        if (bar.IsVisible() && bar.TakesTouches()) Tabs()[random.Range(0, 4)].Button->Click.Execute();
    }

    /// Whether it may have led somewhere else than the tabs.
    bool Disturb()
    {
        switch (random.Range(0, 4))
        {
        case 0:
            Forget(Frame().Show<Note>());
            return true;
        case 1:
            Forget(Frame().Close(TypeOf<StartGameplayScreen>()));
            return true;
        case 2:
            PlayedGame::Get<CurrencyPanelVisibilityState>().RequestStore(ItemType::SoftCurrency);
            return true;
        default:
            // Taken and released in turns, so a block may last for many frames. It delays the
            // thumb but leads nowhere, hence false.
            block = block ? Subscription() : Frame().BlockInteraction();
            return false;
        }
    }

    void Step()
    {
        game.Play(1 / 60.0);
        // Must hold even in the middle of a change: the bar may not run ahead of the window or lag
        // behind it.
        for (const Tab& tab : Tabs())
            EXPECT_EQ(tab.Button->IsSelected.Value(), tab.Window == GetBaseWindow(Frame())) << tab.Window->Name();
    }

    /// When the thumb rests, the last wish has come true, and everything can be touched.
    void Settle(bool isDisturbed)
    {
        // A block left over from the burst would keep everything locked for good.
        block.Reset();
        // 300 frames are five seconds, more than a few slow transitions in a row need.
        for (int i = 0; i < 300; i++)
        {
            // Nobody else closes the note, and it can only be hidden when the frame takes input
            // again.
            if (Frame().Current() == note.Get() && Frame().IsInteractable.Value()) Forget(Frame().Hide<Note>());
            Step();
        }
        UIView* now = GetBaseWindow(Frame());
        ASSERT_TRUE(now && now == Frame().Current());
        ASSERT_TRUE(now->IsInteractable()) << now->Name();
        EXPECT_LE(Frame().Path().size(), 5U) << "the way back grows";
        const bool isHangar = now == Frame().Find<HangarScreen>();
        EXPECT_EQ(Frame().Find<BottomMenu>()->IsVisible(), !isHangar);
        // Skipped when nothing was picked, or when a disturbance or the hangar may have changed
        // where the thumb ends up.
        if (wish && !isDisturbed && !isHangar)
            for (const Tab& tab : Tabs())
                EXPECT_EQ(tab.Name == *wish, tab.Window == now) << tab.Window->Name();
        // The hangar hides the bar, and Tap does nothing without it, so the way back has to be
        // taken here. Otherwise it is taken now and then, so that bursts begin from different
        // windows.
        if (isHangar || Chance(0.2)) game.application.Finish(Frame().Close(TypeOf<StartGameplayScreen>()));
    }

    // Declared first and so destroyed last, after the note and the subscriptions that belong to
    // it.
    PlayedGame game;
    Random random;
    Ref<Note> note;
    Subscription picks, block;
    std::optional<BottomMenuTab> wish; // the last one
};

/// BURSTS=2000 for a long evening, SEED=7 for another one.
TEST(MenuBar, FollowsARestlessThumb)
{
    const char *bursts = std::getenv("BURSTS"), *seed = std::getenv("SEED");
    RestlessThumb(seed ? std::strtoull(seed, nullptr, 10) : 1).Play(bursts ? std::atoi(bursts) : 40);
}

} // namespace
