/*
 * Plays a customer's visits to the shop against a store and adverts whose answers each test can
 * set. The fixture loads the game, makes both partners willing and opens the shop; the tests then
 * press offers, let time pass and compare the purse, the passes and the windows. The helpers look
 * everything up in the running game, so they go on working after a restart. The sections they
 * reach are those of the page that is open, so a test has to open the right page first.
 */
#include "game/core/adverts/AdFreePassDataManager.h"
#include "game/core/adverts/AdsDataManager.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/meta/acquisition/ContentAcquisitionViewModel.h"
#include "game/shop/ShopAlertsSystem.h"
#include "game/shop/offers/NoAdsOfferCommands.h"
#include "game/shop/screen/OpenShopCommand.h"
#include "partners/MoravelSdk.h"
#include "partners/StoreService.h"
#include "tests/game/app/PlayedGame.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;
using Partners::StoreAnswer, Partners::StoreService;

namespace
{

/// A player who stands in the shop.
class Shop : public testing::Test
{
protected:
    Shop()
    {
        game.BeginAndLoad();
        StoreService::Current().Behaviour.Purchases = StoreAnswer::Pay;
        Partners::MoravelSdk::Current().Behaviour.Adverts = Partners::AdvertAnswer::Watch;
        game.Play(2); // the store has answered
        Open();
    }

    void Open(ShopSection section = ShopSection::HardCurrency)
    {
        // The task isn't waited for; the second of play gives the screen its time to appear.
        Forget(PlayedGame::Get<CommandsFactory>().Create<OpenShopCommand>()->WithSection(section)->ExecuteAsync());
        game.Play(1);
    }

    static ShopScreenViewModel& Screen() { return PlayedGame::Get<ShopScreenViewModel>(); }

    // The index counts within the open page: 0 is hard currency there, but the offers after
    // Open(ShopSection::Offers). A section of another type throws std::bad_cast, so a wrong index
    // ends the test.
    template <class T>
    static T& Section(std::size_t index)
    {
        return dynamic_cast<T&>(*Screen().Sections[index]);
    }

    static int Quantity(ItemType type)
    {
        return PlayedGame::Get<InventoryStorage>().GetItemData(type).Quantity.Value();
    }

    // Hard currency first, then soft: "10 100" is 10 of the one and 100 of the other.
    static std::string Purse()
    {
        return std::to_string(Quantity(ItemType::HardCurrency)) + " " +
               std::to_string(Quantity(ItemType::SoftCurrency));
    }

    PlayedGame game;
};

TEST_F(Shop, GivesSellsAndKeepsItsWord)
{
    EXPECT_EQ(Purse(), "10 100");
    EXPECT_EQ(PlayedGame::Get<ShopAlertsSystem>().AlertsCount().Value(), 1);
    const auto isAdvertOffered = [] {
        return std::ranges::any_of(Partners::MoravelSdk::Current().RecentReports(),
                                   [](const std::string& report) { return report.contains("ad_rewarded_shop_hard"); });
    };
    EXPECT_FALSE(isAdvertOffered()) << "the first gift costs nothing";
    const auto gift = Section<ShopHardCurrencySectionViewModel>(0).FreeHardOffer.Value();
    // Claimed twice in one frame, but paid once: 10 becomes 15 and not 20.
    gift->ClaimFreeCommand.Execute();
    gift->ClaimFreeCommand.Execute();
    game.Play(3);
    EXPECT_EQ(Purse(), "15 100");
    EXPECT_TRUE(gift->ShowRewardedButton.Value());
    EXPECT_TRUE(isAdvertOffered());
    // Three presses bring 10 altogether, from 15 to 25, and leave the gift exhausted, which also
    // clears the alert.
    for (int i = 0; i < 3; i++)
    {
        gift->RewardedAdButton.Value()->ShowRewardedVideo.Execute();
        game.Play(5);
    }
    EXPECT_EQ(Purse(), "25 100");
    EXPECT_TRUE(gift->IsExhausted.Value());
    EXPECT_EQ(PlayedGame::Get<ShopAlertsSystem>().AlertsCount().Value(), 0);

    // Adds 450 of the hard currency: 25 becomes 475.
    Section<ShopHardCurrencySectionViewModel>(0).Items[1]->PurchaseCommand.Execute();
    game.Play(3);
    EXPECT_EQ(Purse(), "475 100");
    // Paid from the purse: 100 hard are taken and 4000 soft are given, so "475 100" becomes "375
    // 4100".
    Section<ShopSectionViewModel>(1).Items[2]->PurchaseCommand.Execute();
    game.Play(3);
    EXPECT_EQ(Purse(), "375 4100");

    Open(ShopSection::Offers);
    const auto pass = Section<ShopOffersSectionViewModel>(0).Offers[0];
    EXPECT_EQ(Section<ShopOffersSectionViewModel>(0).Offers.Count(), 2u);
    pass->PurchaseCommand.Execute();
    game.Play(2);
    EXPECT_FALSE(pass->IsPurchasable.Value());

    // Purse, pass and used-up gift must all come back from the save. The new game doesn't stand in
    // the shop, so it is opened again before the gift is looked at.
    game.KillAndRestart();
    EXPECT_EQ(Purse(), "375 4100");
    EXPECT_TRUE(PlayedGame::Get<AdFreePassDataManager>().IsActive());
    Open();
    EXPECT_TRUE(Section<ShopHardCurrencySectionViewModel>(0).FreeHardOffer.Value()->IsExhausted.Value());
}

TEST_F(Shop, AnswersWhoeverTouchesThePriceOfWhatHeHasYetToPay)
{
    StoreService::Current().Behaviour.Purchases = StoreAnswer::PayLater;
    // Four presses in three rounds give two refusals. The first press starts the purchase, the one
    // in the same frame is passed over without a word, and the two later ones, with the payment
    // still to come, are refused once each.
    const auto countRefusals = [&](Command<>& buy, ObservableEvent<>& refused) {
        int count = 0;
        const Subscription heard = refused.Subscribe([&] { count++; });
        for (int touch = 0; touch < 3; touch++)
        {
            buy.Execute();
            if (touch == 0) buy.Execute(); // with another finger, while the store is being asked
            game.Play(2);
        }
        return count;
    };

    const auto diamonds = Section<ShopHardCurrencySectionViewModel>(0).Items[0];
    EXPECT_EQ(countRefusals(diamonds->PurchaseCommand, diamonds->Refused), 2);
    Open(ShopSection::Offers);
    const auto offer = Section<ShopOffersSectionViewModel>(0).Offers[0];
    EXPECT_EQ(countRefusals(offer->PurchaseCommand, offer->Refused), 2);

    // Built by hand, without a screen, so it has to be enabled here before it is used. It must
    // answer by the same rule as the two offers of the shop.
    const auto tank = std::make_shared<ContentAcquisitionViewModel>(
        ContentKey::Vehicle("Gecko"), PlayedGame::Get<ContentAcquisitionService>(),
        PlayedGame::Get<ContentAcquisitionPresentationFactory>(), PlayedGame::Get<IAdsService>());
    tank->Enable();
    EXPECT_EQ(countRefusals(tank->Acquire, tank->PurchaseRefused), 2);
}

TEST_F(Shop, ClosesTheOfferAgainstAdvertsOnceOneWasBought)
{
    auto& commands = PlayedGame::Get<CommandsFactory>();
    // Gives back the task after one second, done or not, so the caller can tell an open window
    // from one that has closed or never came.
    const auto show = [&] {
        const Task<> shown = commands.Create<ShowNoAdsOffersWindowCommand>()->ExecuteAsync();
        game.Play(1);
        return shown;
    };
    const auto model = [] { return PlayedGame::Get<UIFrame>().Find<NoAdsOffersWindow>()->GetViewModel(); };

    const Task<> declined = show();
    EXPECT_FALSE(declined.IsDone());
    const Task<> second = show(); // waits for the first
    // One refusal ends both tasks: the second call doesn't bring up a window of its own
    // afterwards.
    model()->DeclineCommand.Execute();
    game.Play(1);
    EXPECT_TRUE(declined.IsDone() && second.IsDone());

    const Task<> forAWeek = show();
    model()->AdFreePassOffer.Value()->PurchaseCommand.Execute();
    game.Play(1);
    EXPECT_TRUE(forAWeek.IsDone());
    auto& pass = PlayedGame::Get<AdFreePassDataManager>();
    EXPECT_TRUE(pass.IsActive());
    // Takes the bought pass away again, since no offer is made while one runs.
    pass.Reset();

    const Task<> forGood = show();
    // The window has to stay while the payment is pending. It is still open after 30 seconds and
    // closed after 90, once the purchase has gone through.
    StoreService::Current().Behaviour.Purchases = StoreAnswer::PayLater;
    model()->NoAdsOffer.Value()->PurchaseCommand.Execute();
    game.Play(30);
    EXPECT_FALSE(forGood.IsDone());
    game.Play(60);
    EXPECT_TRUE(forGood.IsDone()) << "the money has come";
    EXPECT_TRUE(PlayedGame::Get<IAdsService>().IsNoAdsMode());
    EXPECT_TRUE(show().IsDone()) << "there is nothing left to offer";
}

/// An advert comes after each battle. Before the first one, and after every ten, the player may end them.
TEST_F(Shop, OffersAnEndToAdvertsNowAndThen)
{
    // Emptied so that the configured restrictions have no part in the result.
    PlayedGame::Get<GameConfig>().LevelEndInterstitialRestrictions.clear();
    auto& commands = PlayedGame::Get<CommandsFactory>();
    auto& views = PlayedGame::Get<AdsDataManager>().InterstitialsViewsCounter;
    // A task that is done at once means no offer. Otherwise the window is declined and the command
    // brought to its end, so that nothing stays open for the next question.
    const auto isOffered = [&](TryShowNoAdsOfferCommand& command) {
        const Task<> shown = command.ExecuteAsync();
        if (shown.IsDone()) return false;
        game.WaitFor<NoAdsOffersWindow>()->DeclineCommand.Execute();
        game.application.Finish(shown);
        return true;
    };
    std::string offers;
    // In battle n the counter holds n - 1 views. The plain command therefore offers at 10 and 20
    // views, before battles 11 and 21, and not at 0, where only the call with
    // BeforeFirstInterstitial does.
    for (int battle = 1; battle <= 25; battle++)
    {
        if (isOffered(*commands.Create<TryShowNoAdsOfferCommand>())) offers += fmt::format("before {}, ", battle);
        if (isOffered(*commands.Create<TryShowNoAdsOfferCommand>()->BeforeFirstInterstitial()))
            offers += fmt::format("after {}, ", battle);
        // Stands in for the advert that is watched after the battle.
        views.Set(views.Value() + 1);
    }
    EXPECT_EQ(offers, "after 1, before 11, before 21, ");

    // 100 is a multiple of ten, so by the count alone an offer would be due; only the pass holds
    // it back.
    views.Set(100);
    PlayedGame::Get<AdFreePassDataManager>().TryExtend(std::chrono::days(7));
    EXPECT_FALSE(isOffered(*commands.Create<TryShowNoAdsOfferCommand>())) << "the pass runs";
}

TEST_F(Shop, ScrollsToWhatIsWanted)
{
    Open(ShopSection::SoftCurrency);
    EXPECT_EQ(Screen().FocusedSection.Value(), Screen().Sections[1]);
    // Going to the other page and back must drop the section asked for when the shop was opened.
    Screen().OffersTab.Value()->Click.Execute();
    Screen().CurrencyTab.Value()->Click.Execute();
    EXPECT_EQ(Screen().FocusedSection.Value(), nullptr) << "each page begins at its top";
}

} // namespace
