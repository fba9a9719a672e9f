/*
 * Turns the service's evaluation of one piece of content into observables that a card can bind to,
 * and a press of the button into an attempt. While enabled, Refresh is the single way in for
 * changes: it reads the state afresh and rewrites the outputs, so it may run at any time and
 * repeatedly. presentedMethod and presentedGate remember what is on display, so that a view model
 * is rebuilt only when there is a reason.
 */
#include "game/meta/acquisition/ContentAcquisitionViewModel.h"

#include "engine/async/Combine.h"
#include "engine/async/EverySecond.h"

namespace KV
{

void ContentAcquisitionViewModel::OnEnabled()
{
    WhileEnabled(acquisition.Changed.Subscribe([this] { Refresh(); }));
    WhileEnabled(Acquire.Subscribe([this] { Forget(AcquireAsync(Activity()), this); }));
    hasReportedOffer = false;
    Refresh();
    // Has to come after Refresh, which fills presentedMethod and IsOwned.
    const auto* advert = dynamic_cast<const RewardedRequirement*>(presentedMethod.get());
    if (!advert || IsOwned.Value()) return;
    WhileEnabled(EverySecond([this] { Refresh(); })); // nobody tells when an advert is ready
}

void ContentAcquisitionViewModel::OnDisabled()
{
    CanAcquire.Set(false);
    Acquire.CanExecute().Set(false);
}

void ContentAcquisitionViewModel::Refresh()
{
    const ContentAcquisitionState state = acquisition.Evaluate(Key);
    const bool isAutomatic = dynamic_cast<const AutomaticRequirement*>(state.Method.get());
    const bool canAttempt = dynamic_cast<const InventoryItemRequirement*>(state.Method.get()) ||
                            dynamic_cast<const IapRequirement*>(state.Method.get());
    IsOwned.Set(state.IsOwned());
    IsBusy.Set(state.IsBusy());
    IsGateLocked.Set(state.Result == RequirementResult::Restricted);
    Availability.Set(state.Result);
    CanAcquire.Set(state.CanAcquire() && !isAutomatic);
    // With a price of 500 and only 300 at hand CanAcquire is false, yet the button stays enabled;
    // only ownership or a closed gate disables it. Adverts follow CanAcquire strictly.
    Acquire.CanExecute().Set(canAttempt ? !IsOwned.Value() && !IsGateLocked.Value() : CanAcquire.Value());
    ShowAction(state.Method);
    ReportOffer();
    // The first pass must set Gate even when none is closed: null equals the initial
    // presentedGate, so the comparison alone would leave it without a value.
    if (!Gate.HasValue() || state.UnmetGate != presentedGate)
    {
        presentedGate = state.UnmetGate;
        Gate.Set(presentation.CreateGate(presentedGate.get()));
    }
}

/// The store may have another price each time.
void ContentAcquisitionViewModel::ShowAction(const std::shared_ptr<const IRequirement>& method)
{
    if (method != presentedMethod || dynamic_cast<const IapRequirement*>(method.get()))
    {
        presentedMethod = method;
        Action.Set(presentation.CreateAction(*method));
    }
    // Outside the branch above, because an advert can become free while the method stays the same.
    if (auto* const advert = dynamic_cast<RewardedAcquisitionActionViewModel*>(Action.Value().get()))
        advert->IsFree.Set(ads.IsRewardedFree());
}

/// Once while it is shown, as soon as it can be taken.
void ContentAcquisitionViewModel::ReportOffer()
{
    const auto* advert = dynamic_cast<const RewardedRequirement*>(presentedMethod.get());
    // The exchange stands last, so the one report isn't used up while the advert can't be taken
    // yet.
    if (advert && CanAcquire.Value() && !std::exchange(hasReportedOffer, true))
        ads.OnRewardedOfferShow(advert->Placement, {});
}

Task<> ContentAcquisitionViewModel::AcquireAsync(Token activity)
{
    const Task<RequirementResult> attempt = acquisition.AcquireAsync(Key, "content_card");
    // Has to be read before the await: afterwards the attempt is done in any case, and a purchase
    // that failed in the store would look like one refused at once.
    const bool isRefused = attempt.IsDone() && !IsBusy.Value();
    if (isRefused && dynamic_cast<const IapRequirement*>(presentedMethod.get())) PurchaseRefused.Raise();
    const RequirementResult result = co_await attempt;
    // Leaving the card stops only the reporting; the attempt has already run to its end here.
    if (activity.IsCancelled()) co_return;
    Refresh();
    Completed.Raise(result);
}

} // namespace KV
