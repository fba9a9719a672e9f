/*
 * Shows the window that sells a game without adverts, and holds the caller until it is done with.
 * TryShowNoAdsOfferCommand decides whether the offer is due and leaves the showing to
 * ShowNoAdsOffersWindowCommand, which opens the window, waits for an answer and hides it. A
 * command that finds the window open shows nothing of its own and waits for it to close. The
 * options are set before ExecuteAsync, which reads them, and each returns the command for
 * chaining.
 */
#include "game/shop/offers/NoAdsOfferCommands.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "game/core/GameConfig.h"
#include "game/core/adverts/IAdsService.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/shop/offers/NoAdsOfferDataManager.h"

namespace KV
{

namespace
{

/// Whoever has opened it.
bool IsOfferOpen(const UIFrame& frame)
{
    const auto* window = frame.Find<NoAdsOffersWindow>();
    // A window that is still animating counts as open, even if it is no longer visible.
    return window && (window->IsVisible() || window->IsAnimating());
}

} // namespace

std::shared_ptr<ShowNoAdsOffersWindowCommand> ShowNoAdsOffersWindowCommand::WithPlacement(std::string value)
{
    placement = std::move(value);
    return Keep(*this);
}

std::shared_ptr<ShowNoAdsOffersWindowCommand> ShowNoAdsOffersWindowCommand::WithCancellation(Token value)
{
    cancellation = std::move(value);
    return Keep(*this);
}

std::shared_ptr<ShowNoAdsOffersWindowCommand> ShowNoAdsOffersWindowCommand::Forced()
{
    isForced = true;
    return Keep(*this);
}

Task<> ShowNoAdsOffersWindowCommand::ExecuteAsync()
{
    if (cancellation.IsCancelled()) co_return;
    if (IsOfferOpen(uiFrame))
    {
        co_await UnlessCancelled(WaitUntil([this] { return !IsOfferOpen(uiFrame); }, cancellation));
        co_return;
    }
    // Asked after the check for an open window, so a caller waits for that one even when the offer
    // itself isn't available.
    if (!isForced && !offer.IsAvailable()) co_return;

    const Ref<NoAdsOffersWindow> window = FindOrCreate<NoAdsOffersWindow>(uiFrame, views);
    const auto viewModel = std::make_shared<NoAdsOffersViewModel>(offers, placement, ads, pass, purchases);
    const Task<> answered = Finally(AskAsync(viewModel), [this, window, viewModel] {
        // By the time the answer comes, the window may be closed or show another view model. It is
        // hidden only while it still shows the one made here.
        const bool isMine = window && window->GetViewModel() == viewModel && window->State() != ViewState::Closed;
        return isMine ? Task<>(UnlessCancelled(uiFrame.Hide(*window))) : Task<>();
    });
    co_await UnlessCancelled(answered);
}

Task<> ShowNoAdsOffersWindowCommand::AskAsync(std::shared_ptr<NoAdsOffersViewModel> viewModel)
{
    co_await Transit(uiFrame.Show<NoAdsOffersWindow>(viewModel), cancellation);
    // Marked after the window's transition, and not for a forced showing, which leaves the offer's
    // record as it was.
    if (!isForced) offer.MarkShown();
    co_await Abandonable(viewModel->WaitForCompletionAsync(), cancellation);
}

// ---- By itself

std::shared_ptr<TryShowNoAdsOfferCommand> TryShowNoAdsOfferCommand::BeforeFirstInterstitial()
{
    isFirst = true;
    return Keep(*this);
}

std::shared_ptr<TryShowNoAdsOfferCommand> TryShowNoAdsOfferCommand::WithCancellation(Token value)
{
    cancellation = std::move(value);
    return Keep(*this);
}

bool TryShowNoAdsOfferCommand::IsDue() const
{
    // However due it may be, an offer whose product can't be bought now isn't shown by itself.
    if (!offer.CanAutoShow() || !purchases.GetProduct(offer.Config().Product).IsAvailable) return false;
    if (!isFirst) return offer.IsRepeatDue();
    // The first offer stands just before an advert at the end of a level, so that advert has to be
    // permitted and ready; otherwise there is nothing to come before.
    return offer.IsFirstOffer() && restrictions.IsPassed(config.LevelEndInterstitialRestrictions) &&
           ads.IsInterstitialReady(AdsPlacement::LevelEnd);
}

Task<> TryShowNoAdsOfferCommand::ExecuteAsync()
{
    // An open window lets the command through although nothing is due: the one created below then
    // waits until it closes.
    if (cancellation.IsCancelled() || (!IsOfferOpen(uiFrame) && !IsDue())) return {};
    return commands.Create<ShowNoAdsOffersWindowCommand>()
        ->WithPlacement(isFirst ? "first_interstitial_no_ads_offer" : "no_ads_offer")
        ->WithCancellation(cancellation)
        ->ExecuteAsync();
}

} // namespace KV
