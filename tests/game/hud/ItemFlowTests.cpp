/*
 * Follows rewards from the inventory to the counter on the currency panel, with coins flying
 * between them. The first fixture plays bare animation requests against a tile and a registered
 * target, and notes each callback with its time. The second puts an inventory and view models
 * behind the same tile: a reward is prepared, the panel is asked for, and once it is ready a
 * request is handed to the view, which plays it. The shown quantity lags behind the inventory
 * until the coins land, and however a flight ends the two have to agree again. The last tests
 * cover who may show the panel and how it recovers from a failed start.
 */
#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIFrame.h"
#include "engine/ui/UiTypes.h"
#include "game/hud/items/CurrencyPanel.h"
#include "game/hud/items/InstallItems.h"
#include "game/hud/items/RewardContentViewModel.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// A tile from which coins fly to a counter.
class ItemFlows : public testing::Test
{
protected:
    struct GameTypes : TypeRegistry
    {
        GameTypes()
        {
            RegisterDataTypes(*this);
            RegisterSceneTypes(*this);
            RegisterUiTypes(*this);
            RegisterItemTypes(*this);
        }
    };

    ItemFlows()
    {
        // The counter hangs below the sheet, and it is also below the sheet that InTheAir looks
        // for flying icons.
        counter.GetTransform().SetParent(&sheet.GetTransform());
        counter.GetTransform().SetLocalPosition({300, 400, 0});
        tile.itemPrefab = assets.Load<FlowItem>("UI/Items/Coin");
        // The id is set before Construct hands the target to the registry, since requests look
        // their target up by this name.
        target.id = "SoftCurrency";
        target.Construct(targets);
    }

    static SceneObject& MakeElement(const char* name)
    {
        SceneObject& object = Scenes::Current().Active().Create(name);
        object.Add<RectTransform>();
        return object;
    }

    // Starts a flight whose callbacks write into the heard text: a share for each progress report,
    // and a note when the icons have appeared. The caller keeps the request to watch its
    // completion.
    std::shared_ptr<ItemFlowAnimationRequest> Fly(int count, std::string to = "SoftCurrency", Token until = {})
    {
        const auto request = std::make_shared<ItemFlowAnimationRequest>(
            targets, ItemFlow{.Data = {count},
                              .Target = std::move(to),
                              .ProgressChanged = [this](float share) { Note(fmt::format("{:.2g}", share)); },
                              .Spawned = [this] { Note("all there"); },
                              .Until = std::move(until)});
        request->Play(tile);
        return request;
    }

    // Stamps the note with unscaled time, so the times stay meaningful when the clock's scale is
    // zero.
    void Note(std::string_view what) { heard += fmt::format("{:.2f} {}, ", Clock::Current().UnscaledNow(), what); }

    // Runs the application in steps of 0.01 and returns what was heard since the last call,
    // emptying the record. With zero seconds it takes no step and just hands over what was noted
    // at once.
    std::string After(double seconds)
    {
        // The small margin keeps rounding errors in the summed steps from adding one step too
        // many.
        for (const double end = Clock::Current().UnscaledNow() + seconds; Clock::Current().UnscaledNow() < end - 1e-6;)
            application.Step(0.01);
        return std::exchange(heard, "");
    }

    int InTheAir() const
    {
        std::vector<FlowItem*> icons;
        sheet.GetAllInChildren<FlowItem>(icons);
        return static_cast<int>(icons.size());
    }

    GameTypes types;
    Application application;
    Assets assets{types, {"tests/game/hud/Assets"}};
    FlowTargetRegistry targets;
    SceneObject& sheet = MakeElement("Sheet");
    SceneObject& counter = MakeElement("Counter");
    FlowTarget& target = counter.Add<FlowTarget>();
    ItemFlowAnimation& tile = MakeElement("Tile").Add<ItemFlowAnimation>();
    std::string heard;
};

TEST_F(ItemFlows, ComeOneAfterAnotherWhileTheBattleStandsStill)
{
    // With the scale at zero game time stands still, and the coins have to fly all the same.
    Clock::Current().SetScale(0);
    int landed = 0;
    const Subscription flowed = target.itemFlowed.Subscribe([&] { landed++; });
    const auto flight = Fly(5);
    // Playing the same request again must not launch a second set, so there are 5 icons and not
    // 10.
    flight->Play(tile);
    EXPECT_EQ(InTheAir(), 5);
    // The coins land 0.07 seconds apart, and each landing reports the share that has arrived, 1/5
    // = 0.2 for the first. The Spawned call comes at 1.03, when two coins have already landed, so
    // it says nothing about how many are still flying.
    EXPECT_EQ(After(1.25), "0.90 0.2, 0.97 0.4, 1.03 all there, 1.04 0.6, 1.11 0.8, 1.18 1, ");
    EXPECT_TRUE(flight->Completion().IsDone() && !flight->Completion().IsCancelled());
    EXPECT_EQ(landed, 5);
    EXPECT_EQ(InTheAir(), 0);
    // A landing may change the size of the counter for a moment, and by now it has to be back at
    // exactly 1.
    After(0.2);
    EXPECT_EQ(counter.GetTransform().LocalScale(), Vec3(1));
}

TEST_F(ItemFlows, EndWithNothingInTheAir)
{
    CancellationSource source;
    // With no coins to send, or no target of that name, the request reports full progress and
    // Spawned at once, so whoever waits for either isn't left hanging.
    EXPECT_EQ((Fly(0), After(0)), "0.00 1, 0.00 all there, ");
    EXPECT_EQ((Fly(3, "Diamonds"), After(0)), "0.00 1, 0.00 all there, ");

    const auto cancelled = Fly(3, "SoftCurrency", source.GetToken());
    After(0.5);
    source.Cancel();
    EXPECT_TRUE(cancelled->Completion().IsCancelled());
    EXPECT_EQ(InTheAir(), 0);
    // Cancelling still calls Spawned, at 0.50, but reports no further share. The caller has to
    // settle the rest of the amount itself.
    EXPECT_EQ(After(1), "0.50 all there, ");

    const auto lost = Fly(3);
    After(0.1);
    // Switching the counter off takes the target away in mid-flight, which cancels the request and
    // removes its icons.
    counter.SetActive(false);
    EXPECT_TRUE(lost->Completion().IsCancelled());
    EXPECT_EQ(InTheAir(), 0);
}

/// The same with the player's purse behind it.
class Rewards : public ItemFlows
{
protected:
    Rewards()
    {
        shown->Enable();
        // This stands in for the view: the view model just announces a request, and it is this
        // subscriber that plays it on the tile.
        flights = flight->Play.Subscribe([this](const auto& request) { request->Play(tile); });
    }

    // Prepare sets the amount aside before the inventory receives it, which is why the shown
    // quantity still reads 100 after a grant of 45.
    void Grant(int amount)
    {
        flight->Prepare(amount);
        inventory.Add(ItemType::SoftCurrency, amount, "chest");
    }

    // Reports the panel as ready for its current revision, as the real panel would once it has
    // appeared.
    void Show() { panel.MarkPanelReady(panel.Revision()); }

    static std::shared_ptr<InventoryConfig> MakeConfig()
    {
        const auto config = std::make_shared<InventoryConfig>();
        // At 10 to a coin and 4 coins at most, a reward of 40 fills the limit exactly, and one of
        // 45 is spread over four coins as well.
        const ItemConfig coins{.InitialQuantity = 100, .QuantityPerFlowItem = 10, .MaxFlowItems = 4};
        config->Items = {{ItemType::SoftCurrency, coins}, {ItemType::HardCurrency, {}}, {ItemType::Components, {}}};
        return config;
    }

    // The fixture's members build on one another from top to bottom, from the inventory through
    // the factory to the flight, so their order has to stay.
    InventoryStorage inventory{MakeConfig()};
    ItemViewModelFactory items{inventory};
    CurrencyPanelVisibilityState panel;
    std::shared_ptr<ItemViewModel> shown = items.Create(ItemType::SoftCurrency);
    std::shared_ptr<ItemFlowAnimationViewModel> flight =
        ItemFlowViewModelFactory(items, panel, targets).Create(ItemType::SoftCurrency);
    Subscription flights;
};

TEST_F(Rewards, CountUpAsTheyLand)
{
    Grant(45);
    EXPECT_EQ(shown->Quantity.Value(), 100);
    // The flight asks for the panel and then waits for it, so a whole second passes without a coin
    // until Show is called.
    const Task<> playing = flight->PlayAsync({});
    After(1);
    EXPECT_EQ(InTheAir(), 0); // the panel isn't there yet
    EXPECT_EQ(panel.VisibleCurrencies().Value(), CurrencyMask::Soft);
    Show();
    const Subscription counted = shown->Quantity.Subscribe([this](int count) { heard += fmt::format("{} ", count); });
    // Each quarter of 45 is added to 100 and rounded down: 111.25, 122.5 and 133.75 show as 111,
    // 122 and 133. The last coin brings the full 145, so nothing is lost to rounding.
    EXPECT_EQ(After(1.3), "111 122 133 145 ");
    EXPECT_TRUE(playing.IsDone() && !flight->IsPlaying.Value());
    After(0.1);
    EXPECT_EQ(panel.VisibleCurrencies().Value(), CurrencyMask::Soft); // one reads the sum
    EXPECT_TRUE(panel.IsOnTop());
    // The panel lingers after the last coin and lets go of its place and its currencies within the
    // next 0.3 seconds.
    After(0.3);
    EXPECT_FALSE(panel.IsOnTop());
    EXPECT_EQ(panel.VisibleCurrencies().Value(), CurrencyMask::None);
}

// Breaks off a flight in five ways at three moments: before the panel is ready, just after, and
// with coins on their way. Whatever happens, the task must end without failing and the shown
// quantity must match the inventory. It is compared with the inventory and not with a number
// because the sum grows from round to round.
TEST_F(Rewards, AreCountedWholeHoweverTheyFly)
{
    // The last entry drops the subscription for good, so an entry added after it would run without
    // a view.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"overtaken",
         [&] {
             Grant(7);
             flight->Cancel();
         }},
        {"cancelled", [&] { flight->Cancel(); }},
        {"without a counter", [&] { counter.SetActive(false); }},
        {"without a panel", [&] { panel.FailPresentation(); }},
        {"without a view", [&] { flights.Reset(); }},
    };
    for (const auto& [how, end] : ends)
        for (const double moment : {0., 0.1, 1.})
        {
            SCOPED_TRACE(how);
            // An earlier round may have switched the counter off.
            counter.SetActive(true);
            Grant(40);
            const Task<> playing = flight->PlayAsync({});
            if (moment > 0) Show();
            After(moment);
            end();
            // A flight that is still waiting for the panel gets it now, so each round can come to
            // its end.
            Show();
            After(1.5);
            EXPECT_TRUE(playing.IsDone() && !playing.IsFailed());
            EXPECT_EQ(shown->Quantity.Value(), inventory.GetItemData(ItemType::SoftCurrency).Quantity.Value());
            EXPECT_EQ(InTheAir(), 0);
        }

    // A prepared reward that was never played must be released as well when the view model is
    // disabled.
    flight->Enable();
    Grant(40);
    flight->Disable();
    EXPECT_EQ(shown->Quantity.Value(), inventory.GetItemData(ItemType::SoftCurrency).Quantity.Value());
}

TEST_F(Rewards, GoOnWhenTheirIconsHaveAppeared)
{
    Grant(40);
    // LaunchAsync ends earlier than PlayAsync: it waits until the icons have appeared, a little
    // over a second after the panel is ready, and leaves the rest of the flight running.
    const Task<> launching = flight->LaunchAsync({});
    After(0.1);
    Show();
    After(1);
    EXPECT_FALSE(launching.IsDone());
    After(0.1);
    EXPECT_TRUE(launching.IsDone() && flight->IsPlaying.Value());
}

TEST(CurrencyPanelVisibility, FollowsAllWhoAsk)
{
    Application application;

    struct Request
    {
        bool IsOfWindow;
        CurrencyPanelMode Mode;
        CurrencyMask Mask;
        bool ShowPlus;
    };

    // Short names for the two modes, to keep the table below readable.
    constexpr CurrencyPanelMode Shown = CurrencyPanelMode::Shown, Hidden = CurrencyPanelMode::Hidden;

    // The rules, case by case: without requests nothing shows, and the currencies of several
    // windows add up, with a plus just for those that asked for one. A window that hides the panel
    // overrides one opened before it, but a request from outside the windows shows its currency
    // even then.
    const struct
    {
        std::vector<Request> Requests;
        CurrencyMask Visible, Plus;
    } cases[] = {
        {{}, CurrencyMask::None, CurrencyMask::None},
        {{{true, Shown, CurrencyMask::Soft, false}, {true, Shown, CurrencyMask::Hard, true}},
         CurrencyMask::SoftAndHard,
         CurrencyMask::Hard},
        {{{true, Shown, CurrencyMask::All, true}, {true, Hidden, CurrencyMask::None, false}},
         CurrencyMask::None,
         CurrencyMask::None},
        {{{true, Hidden, CurrencyMask::None, false}, {false, Shown, CurrencyMask::Hard, false}},
         CurrencyMask::Hard,
         CurrencyMask::None},
    };

    for (const auto& [requests, visible, plus] : cases)
    {
        CurrencyPanelVisibilityState panel;
        // Each request lives as long as its subscription, so they are collected here and dropped
        // together.
        std::vector<Subscription> leases;
        for (const Request& request : requests)
            leases.push_back(request.IsOfWindow ? panel.AcquireWindow(request.Mode, request.Mask, request.ShowPlus)
                                                : panel.Acquire(request.Mask));
        EXPECT_EQ(panel.VisibleCurrencies().Value(), visible);
        EXPECT_EQ(panel.PlusCurrencies().Value(), plus);
        leases.clear();
        // The panel goes away after a delay, and 0.4 seconds are enough for it.
        application.Step(0.4);
        EXPECT_EQ(panel.VisibleCurrencies().Value(), CurrencyMask::None);
    }
}

/// Fails as often as it is told to.
class ShakyViews : public IViewFactory
{
public:
    explicit ShakyViews(Assets& assets) : assets(assets) {}

    UIView* Create(const std::type_info&) override
    {
        // With failures at 1 the first call returns null and the next one makes a view. The view
        // starts inactive, so that its owner decides when it appears.
        if (failures-- > 0) return nullptr;
        return Instantiate(assets.Load<CurrencyPanel>("UI/CurrencyPanel"), {.Active = false}).Get();
    }

    int failures = 1;

private:
    Assets& assets;
};

TEST_F(Rewards, FlyAgainAfterThePanelHasFailedOnce)
{
    SceneObject& windows = MakeElement("Windows");
    auto& frame = windows.Add<UIFrame>();
    ShakyViews views(assets);
    CurrencyPanelViewModel viewModel(items, panel);
    CurrencyPanelStartup startup(frame, views, viewModel, panel);

    // The capture has to exist before loading starts, or the message about the missing view would
    // go unheard.
    const LogCapture log;
    application.Finish(startup.OnEntryPointLoading());
    EXPECT_TRUE(log.Contains("The view CurrencyPanel has no file."));
    Subscription coins = panel.Acquire(CurrencyMask::Soft);
    // The failed start isn't final: asking for a currency makes the startup try the factory again,
    // and the wait then succeeds.
    EXPECT_TRUE(application.Finish(panel.WaitForPanelAsync({})));
    EXPECT_TRUE(frame.Find<CurrencyPanel>()->IsVisible());
    coins.Reset();
    After(0.4);
    EXPECT_FALSE(frame.Find<CurrencyPanel>()->IsVisible());
}

} // namespace
