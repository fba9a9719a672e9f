/*
 * Works the result window of a won battle without drawing it, and checks tiles, buttons and coins.
 * For each case Open starts the career over, credits the reward and enables the view model; Do
 * then carries out one word of the script at a time and steps the application, and Describe sums
 * up the state in a line that is compared with the table. One game serves all cases, so Open must
 * clear what the last one left.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/inject/Builder.h"
#include "game/levels/GameResultScreen.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"

#include <gtest/gtest.h>
#include <sstream>

using namespace KV;

namespace
{

class BrokenReward : public RewardContentViewModel
{
public:
    using DescribedAs = RewardContentViewModel;

    BrokenReward() : RewardContentViewModel(nullptr) {}

    // Has no co_await or co_return, so it is no coroutine: the error leaves the call itself and is
    // not kept in a task that somebody awaits later.
    Task<> PlayGrantingAnimation(Token) override { throw InvalidOperationError("A tile without a picture."); }
};

/// What the window of a won battle shows, without the window.
class Results : public testing::Test
{
protected:
    // The purse is emptied before the battle is completed, because the reward is credited then and
    // not at the claim: "wait" already owns 100. Waiting for the end begins when the window is
    // enabled.
    void Open()
    {
        game.Saves.Kept.reset();
        game.Restart();
        game.Get<InventoryStorage>().Set(ItemType::SoftCurrency, 0, "test");
        auto& rewards = game.Get<BattleRewardsService>();
        result = game.Get<Scope>().Create<GameResultScreenViewModel>();
        result->Initialize(rewards.CompleteBattle(rewards.BeginBattle(), MatchOutcome::PlayerWon));
        Show(&ViewModel::Enable);
        end = result->WaitForCompletionAsync({});
    }

    /// As the window does, or its end.
    void Show(void (ViewModel::*change)())
    {
        (*result.*change)();
        (*result->RewardedAdButton.Value().*change)();
    }

    void Do(std::string_view step)
    {
        // A word that matches nothing, such as "wait", merely lets a second pass.
        if (step == "claim") result->Claim.Execute();
        if (step == "watch") result->RewardedAdButton.Value()->ShowRewardedVideo.Execute();
        if (step == "pay") game.Ads.Close(true);
        if (step == "fail") game.Ads.Close(false);
        if (step == "none") game.Ads.IsReady = false;
        if (step == "break") result->AddExtraReward(std::make_shared<BrokenReward>());
        if (step == "leave") Show(&ViewModel::Disable);
        game.Get<CurrencyPanelVisibilityState>().FailPresentation(); // here is none to which coins could fly
        application.Step(1);
    }

    /// What is on the tiles, which buttons are there, how it has ended, and what the player owns.
    std::string Describe() const
    {
        std::string seen;
        // Tiles of another kind are passed over, so the broken reward does not show: "break claim"
        // still begins with a single 100.
        for (const auto& tile : result->Rewards)
            if (const auto* items = dynamic_cast<const InventoryRewardViewModel*>(tile.get()))
                seen += std::to_string(items->Quantity.Value()) + " ";
        if (result->Claim.CanExecute().Value()) seen += "claim ";
        if (result->RewardedAdButton.Value()->IsReady.Value()) seen += "watch ";
        seen += !end.IsDone() ? "waits" : end.IsCancelled() ? "closed" : "done";
        const int coins = game.Get<InventoryStorage>().GetItemData(ItemType::SoftCurrency).Quantity.Value();
        return seen + ", owns " + std::to_string(coins);
    }

    LogCapture log; // broken rewards are logged
    Application application;
    RehearsalStage stage;
    CareerGame game{[](Builder& builder) {
        builder.Add<FlowTargetRegistry>();
        builder.Add<CurrencyPanelVisibilityState>();
        builder.Add<ItemFlowViewModelFactory>();
        builder.Add<RewardContentViewModelFactory>();
        builder.Add<RewardedAdButtonViewModelFactory>();
    }};
    std::shared_ptr<GameResultScreenViewModel> result;
    Task<> end;
};

TEST_F(Results, LeadOnWhateverBecomesOfTheAdvert)
{
    // In "watch claim watch pay" the claim and the second watch have no effect while the advert
    // runs. In "watch leave pay" the tile stays at 100 because the window is closed, but the other
    // 100 coins are still owned.
    const struct
    {
        const char *Script, *Seen;
    } cases[] = {
        {"wait", "100 claim watch waits, owns 100"},
        {"claim claim", "100 done, owns 100"},
        {"none", "100 claim waits, owns 100"},
        {"watch pay", "200 done, owns 200"},
        {"watch claim watch pay", "200 done, owns 200"},
        {"watch fail", "100 claim waits, owns 100"},
        {"watch fail watch claim", "100 done, owns 100"},
        {"leave claim watch", "100 closed, owns 100"},
        {"watch leave pay", "100 closed, owns 200"},
        {"watch leave fail", "100 closed, owns 100"},
        {"break claim", "100 done, owns 100"},
        {"break watch pay", "200 done, owns 200"},
    };

    for (const auto& [script, seen] : cases)
    {
        SCOPED_TRACE(script);
        Open();
        std::istringstream steps(script);
        for (std::string step; steps >> step;)
            Do(step);
        EXPECT_EQ(Describe(), seen);
        // Closes the window before the next Open replaces it; after "leave" it is disabled a
        // second time.
        Show(&ViewModel::Disable);
    }
}

} // namespace
