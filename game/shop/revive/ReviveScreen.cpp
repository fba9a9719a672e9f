/*
 * Runs the timed revive offer and reduces its possible endings (advert, payment, closing, timeout,
 * disabling) to one bool. Prepare sets the figures and keeps the buttons locked; RunAsync then
 * creates `answer`, unlocks them and starts CountDown. Whichever ending calls Answer first takes
 * `answer` and completes it, and later ones find null and do nothing.
 */
#include "game/shop/revive/ReviveScreen.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "engine/core/Math.h"
#include "game/battle/revive/ReviveConfig.h"
#include "game/shop/revive/RevivePurchaseService.h"

#include <cmath>

namespace KV
{

ReviveScreenViewModel::ReviveScreenViewModel(const ReviveConfig& config, RevivePurchaseService& payment,
                                             const RewardedAdButtonViewModelFactory& adverts)
    : RewardedAdButton(adverts.Create(
          AdsPlacement::Revive, [this] { return answer && IsInteractionEnabled.Value(); },
          [this](bool isWatched) { Answer(isWatched); })),
      config(config), payment(payment)
{}

void ReviveScreenViewModel::Prepare()
{
    RestoreHealthPercent.Set(Limited(&ReviveConfig::RestoredHealthPercent, config.RestoredHealthPercent));
    HardCurrencyCost.Set(payment.Cost().Value);
    CanPay.Set(payment.CanAfford());
    // Rounded up, so 4.2 seconds read as 5 and 0 appears only when time is up.
    SecondsRemaining.Set(ToInt32(std::ceil(config.CountdownSeconds)));
    RemainingTimeProgress.Set(1);
    IsInteractionEnabled.Set(false);
}

Task<bool> ReviveScreenViewModel::RunAsync(Token token)
{
    if (token.IsCancelled()) co_return false;
    const auto expected = std::make_shared<CompletionSource<bool>>();
    // The local pointer is needed as well, because Answer empties the member, possibly before the
    // await below is reached.
    answer = expected;
    // Either the caller's token or Pause can stop the countdown.
    countdown = CancellationSource::Linked({token});
    IsInteractionEnabled.Set(true);
    Forget(CountDown(countdown.GetToken()), this);
    co_return co_await Abandonable(expected->GetTask(), token);
}

Task<> ReviveScreenViewModel::CountDown(Token token)
{
    const double duration = config.CountdownSeconds;
    // Time left is measured against a fixed end, so uneven frames don't add up to an error. With a
    // duration of 5, after 2 seconds 3 are left and the progress is 0.6.
    const double end = Clock::Current().UnscaledNow() + duration;
    for (double left = duration; left > 0; left = end - Clock::Current().UnscaledNow())
    {
        RemainingTimeProgress.Set(static_cast<float>(left / duration));
        SecondsRemaining.Set(ToInt32(std::ceil(left)));
        co_await NextFrame(token);
    }
    SecondsRemaining.Set(0);
    RemainingTimeProgress.Set(0);
    Answer(false);
}

// Locks the buttons and stops the clock but leaves `answer` waiting, so that an advert in progress
// can outlast the countdown and still deliver its result.
void ReviveScreenViewModel::Pause()
{
    IsInteractionEnabled.Set(false);
    countdown.Cancel();
}

void ReviveScreenViewModel::Answer(bool isPaid)
{
    // Emptied before anything else happens, so a call that arrives while this one is being handled
    // can't answer twice.
    const auto waiting = std::exchange(answer, nullptr);
    if (!waiting) return;
    Pause();
    waiting->TrySetResult(isPaid);
}

void ReviveScreenViewModel::OnEnabled()
{
    const auto& advert = RewardedAdButton.Value();
    advert->Enable();
    WhileEnabled(advert->RewardedVideoRequested.Subscribe([this] { Pause(); }));
    WhileEnabled(Close.Subscribe([this] { Answer(false); }));
    WhileEnabled(ReviveForHardCurrency.Subscribe([this] {
        // `answer` is checked before paying, so no diamonds are taken when nobody waits for the
        // result.
        if (answer && payment.TryPurchase()) Answer(true);
    }));
}

void ReviveScreenViewModel::OnDisabled()
{
    RewardedAdButton.Value()->Disable();
    Answer(false);
    // Answer returns early when nobody waits, so the countdown and the buttons are stopped here in
    // any case.
    Pause();
}

} // namespace KV
