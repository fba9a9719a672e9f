/*
 * Runs the career game and reads what it offers for single vehicles. Each test sets up the
 * player's means, such as coins, experience or ready adverts, shows an offer and compares it with
 * one line of text made from its observable values. A shown offer follows the game, so the tests
 * that keep one read it again after a purchase or an advert.
 */
#include "engine/host/Application.h"
#include "game/meta/acquisition/ContentAcquisitionViewModel.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

class Offers : public testing::Test
{
protected:
    void SetCoins(int amount) const { game.Get<InventoryStorage>().Set(ItemType::SoftCurrency, amount, "test"); }

    std::shared_ptr<ContentAcquisitionViewModel> Show(const char* vehicle) const
    {
        const auto offer = game.Get<Scope>().Create<ContentAcquisitionViewModel>(ContentKey::Vehicle(vehicle));
        offer->Enable();
        return offer;
    }

    // The text begins with the availability, then names the price or kind, then the gate and two
    // flags. They differ: with 1499 coins for a price of 1500 an attempt is allowed but can't
    // succeed, so only "may try" appears.
    static std::string Describe(const ContentAcquisitionViewModel& offer)
    {
        std::string text(EnumName(offer.Availability.Value()));
        const ContentAcquisitionActionViewModel* action = offer.Action.Value().get();
        if (const auto* price = dynamic_cast<const CurrencyAcquisitionActionViewModel*>(action))
            text += fmt::format(" {} {}", price->Price.Value(), EnumName(price->Currency.Value()));
        else if (const auto* money = dynamic_cast<const IapAcquisitionActionViewModel*>(action))
            text += " " + money->LocalizedPrice.Value();
        else
            text += fmt::format(" {}", EnumName(action->Kind.Value()));
        // Without a gate the cast gives null and nothing is added.
        if (const auto* level = dynamic_cast<const PlayerLevelAcquisitionGateViewModel*>(offer.Gate.Value().get()))
            text += fmt::format(", from level {}", level->RequiredPlayerLevel.Value());
        if (offer.CanAcquire.Value()) text += ", now";
        if (offer.Acquire.CanExecute().Value()) text += ", may try";
        return text;
    }

    // Built in this order and destroyed in reverse, so the application outlives the game.
    Application application;
    RehearsalStage stage;
    CareerGame game;
};

TEST_F(Offers, SayWhatItTakes)
{
    const struct
    {
        const char* Vehicle;
        int Coins;
        const char* Offer;
    } cases[] = {
        {"Scout", 0, "AlreadyOwned Automatic"},
        {"Wombat", 1499, "InsufficientResources 1500 SoftCurrency, may try"},
        {"Wombat", 1500, "Succeeded 1500 SoftCurrency, now, may try"},
        {"Giraffe", 0, "Restricted Rewarded, from level 3"},
        {"Gecko", 0, "Unavailable $4.99, may try"},
        {"Titan", 0, "Restricted 400 HardCurrency, from level 15"},
    };

    for (const auto& [vehicle, coins, offer] : cases)
    {
        SetCoins(coins);
        EXPECT_EQ(Describe(*Show(vehicle)), offer) << vehicle;
    }
}

TEST_F(Offers, TellHowAnAttemptEnded)
{
    const auto offer = Show("Wombat");
    std::vector<RequirementResult> ends;
    const Subscription completed =
        offer->Completed.Subscribe([&](RequirementResult result) { ends.push_back(result); });
    // 1499 is one coin short and leaves the offer open; 1500 then buys through the same model.
    for (const int coins : {1499, 1500})
    {
        SetCoins(coins);
        offer->Acquire.Execute();
    }
    EXPECT_EQ(ends, (std::vector{RequirementResult::InsufficientResources, RequirementResult::Succeeded}));
    EXPECT_EQ(Describe(*offer), "AlreadyOwned 1500 SoftCurrency");
}

/// The advert's reward arrives, whoever looks.
TEST_F(Offers, FollowAdvertsAndForgetThemWhenHidden)
{
    // Enough to pass the level gate, so only the advert decides.
    game.Get<PlayerProgressionDataManager>().AddExperience(100000);
    game.Ads.IsReady = false;
    const auto offer = Show("Giraffe");
    EXPECT_EQ(Describe(*offer), "Unavailable Rewarded");
    EXPECT_TRUE(game.Ads.Offers.empty()) << "what can't be had is no offer";
    game.Ads.IsReady = true;
    // About 3.3 seconds for the offer to notice the advert.
    for (int i = 0; i < 200; i++)
        application.Step(1 / 60.f);
    EXPECT_EQ(Describe(*offer), "Succeeded Rewarded, now, may try");
    EXPECT_EQ(game.Ads.Offers, std::vector{AdsPlacement::UnlockVehicle});

    const Subscription completed = offer->Completed.Subscribe([](RequirementResult) { FAIL(); });
    offer->Acquire.Execute();
    EXPECT_TRUE(offer->IsBusy.Value());
    // The attempt is still running when the offer is hidden. Closing the advert must still bring
    // the vehicle, but no longer report to Completed, even though the offer is shown again.
    offer->Disable();
    offer->Enable();
    game.Ads.Close(true);
    EXPECT_EQ(Describe(*offer), "AlreadyOwned Rewarded");
}

} // namespace
