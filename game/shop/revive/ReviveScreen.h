#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/data/LocalizedString.h"
#include "engine/ui/UIView.h"
#include "game/hud/widgets/RewardedAdButtonViewModel.h"

namespace KV
{

class ReviveConfig;
class RevivePurchaseService;

/// The player's wreck burns, and for some seconds he may buy it back: for an advert or for diamonds.
class ReviveScreenViewModel : public ViewModel
{
public:
    ReviveScreenViewModel(const ReviveConfig& config, RevivePurchaseService& payment,
                          const RewardedAdButtonViewModelFactory& adverts);

    Observable<int> SecondsRemaining{0};
    Observable<float> RemainingTimeProgress{1}; // from 1 to 0
    ReadOnly<bool> IsUrgent = Map(SecondsRemaining, [](int seconds) { return seconds <= 3; });
    Observable<int> RestoreHealthPercent{0}, HardCurrencyCost{0};
    ReadOnly<LocalizedString> Title =
        Map(RestoreHealthPercent, [](int percent) { return LocalizedString("@Shop/ReviveWith").With(percent); });

    Observable<bool> CanPay{false}; // he has as many diamonds

    Observable<bool> IsInteractionEnabled{false}; // the player may choose
    Observable<std::shared_ptr<RewardedAdButtonViewModel>> RewardedAdButton;
    Command<> ReviveForHardCurrency{IsInteractionEnabled}, Close{IsInteractionEnabled};

    /// Begins anew, with the figures as they are now.
    void Prepare();

    /// Lets the time run. Whether the player has paid; a cancellation is thrown.
    Task<bool> RunAsync(Token token);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Task<> CountDown(Token token);
    void Pause();
    void Answer(bool isPaid);

    const ReviveConfig& config;
    RevivePurchaseService& payment;
    std::shared_ptr<CompletionSource<bool>> answer; // null when nobody waits for one
    CancellationSource countdown;

    BOOST_DESCRIBE_CLASS(ReviveScreenViewModel, (ViewModel),
                         (SecondsRemaining, RemainingTimeProgress, IsUrgent, RestoreHealthPercent, HardCurrencyCost,
                          Title, CanPay, IsInteractionEnabled, RewardedAdButton, ReviveForHardCurrency, Close),
                         (), ())
};

class ReviveScreen : public Window<ReviveScreenViewModel>
{};

} // namespace KV
