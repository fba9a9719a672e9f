/*
 * Turns the state of the chests service into the values that the row of chests and the advert
 * popup show. Refresh copies that state into the existing slots, each second and whenever the
 * service reports a change, and hands over to Rebuild when the row itself is another one. A slot
 * that turns opened raises OpenedNow and holds a task until its check mark stands;
 * WaitForChecksAsync gathers these. Both the bubble and the popup open advert rounds through
 * WatchForRound.
 */
#include "game/meta/chests/DailyChestsBubble.h"

#include "engine/async/EverySecond.h"
#include "game/common/TimeText.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

/// Whoever has watched it gets the round, also when the window that asked has gone.
void WatchForRound(IAdsService& ads, DailyChestsService& chests, std::function<void(bool watched)> ended)
{
    // The round is opened before `ended` runs, so the callback finds the new state. It also runs
    // when the advert wasn't watched to the end.
    ads.ShowRewarded(DailyChestsService::AdPlacement, [service = Ref(chests), ended = std::move(ended)](bool watched) {
        if (watched && service) service->TryOpenAdRound();
        ended(watched);
    });
}

} // namespace

void DailyChestSlotViewModel::SetState(bool isCurrent, bool isOpened, bool isLocked, bool isFresh)
{
    // Has to be worked out before IsOpened is set below, as it compares the new value with the old
    // one.
    const bool isOpenedNow = isOpened && !IsOpened.Value() && !isFresh;
    IsCurrent.Set(isCurrent);
    IsOpened.Set(isOpened);
    IsLocked.Set(isLocked);
    if (!isOpenedNow) return;
    // Releases whoever still waits for an earlier check. The new one must exist before OpenedNow,
    // as a listener may complete it at once.
    CompleteCheck();
    check.emplace();
    OpenedNow.Raise();
}

void DailyChestSlotViewModel::CompleteCheck()
{
    if (std::optional<CompletionSource<>> done = std::exchange(check, std::nullopt)) done->TrySetResult();
}

void DailyChestsBubbleViewModel::OnEnabled()
{
    hasReportedOffer = false;
    chests.Refresh();
    Rebuild();
    WhileEnabled(chests.Changed.Subscribe([this] { Refresh(); }));
    WhileEnabled(ShowHint.Subscribe([this] { HandleTap(); }));
    WhileEnabled(EverySecond([this] {
        chests.Refresh();
        Refresh();
    }));
    Refresh();
}

void DailyChestsBubbleViewModel::OnDisabled()
{
    ClearSlots();
}

void DailyChestsBubbleViewModel::ClearSlots()
{
    for (const auto& slot : Slots)
    {
        // Without this, whoever waits in WaitForChecksAsync would hang on a slot that is gone.
        slot->CompleteCheck();
        slot->Disable();
    }
    Slots.Clear();
    shownRow = nullptr;
}

void DailyChestsBubbleViewModel::Rebuild()
{
    ClearSlots();
    shownRow = &chests.Chests();
    for (const auto& chest : chests.Chests())
    {
        Slots.Add(std::make_shared<DailyChestSlotViewModel>(chest->Icon));
        Slots[Slots.Count() - 1]->Enable();
    }
    const bool isLocked = chests.IsDayComplete();
    for (std::size_t i = 0; i < Slots.Count(); i++)
    {
        // With 3 chests and 1 opened, slot 0 is opened and slot 1 is current. On a locked day
        // `current` is 0, so no slot shows as opened.
        const int current = isLocked ? 0 : chests.OpenedCount(), place = static_cast<int>(i);
        Slots[i]->SetState(place == current, place < current, isLocked, true);
    }
}

void DailyChestsBubbleViewModel::Refresh()
{
    const bool isLocked = chests.IsDayComplete();
    const int current = isLocked ? 0 : chests.OpenedCount();
    // A round by advert may use the same row as the day; then the slots stay and only their state
    // changes.
    if (shownRow == &chests.Chests() && Slots.Count() == chests.Chests().size())
        for (int place = 0; place < static_cast<int>(Slots.Count()); place++)
            Slots[static_cast<std::size_t>(place)]->SetState(place == current, place < current, isLocked);
    else
        Rebuild();

    IsAvailable.Set(chests.IsAvailable());
    IsLocked.Set(isLocked);
    HasAdRounds.Set(isLocked && chests.AdRoundsPerDay() > 0);
    AdRoundsText.Set(fmt::format("{}/{}", chests.AdRoundsToday(), chests.AdRoundsPerDay()));
    IsAdFree.Set(ads.IsRewardedFree());

    const std::optional<TimeSpan> left = chests.TimeUntilReset();
    HasCountdown.Set(left.has_value());
    ShowCountdown.Set(isLocked && left);
    CountdownText.Set(ToClock(left.value_or(TimeSpan(0))));

    // The flag is touched only once a round can be opened, so the offer is reported once for each
    // time the bubble is enabled.
    if (chests.CanOpenAdRound() && !std::exchange(hasReportedOffer, true))
        ads.OnRewardedOfferShow(DailyChestsService::AdPlacement, "");
}

Task<> DailyChestsBubbleViewModel::WaitForChecksAsync() const
{
    // Takes the checks that run now; one that starts later isn't waited for.
    std::vector<Task<>> checks;
    for (const auto& slot : Slots)
        checks.push_back(slot->Check());
    return WhenAll(std::move(checks));
}

void DailyChestsBubbleViewModel::HandleTap()
{
    if (isAdShowing) return;
    if (!chests.CanOpenAdRound()) return HintRequested.Raise();
    if (!ads.IsRewardedReady(DailyChestsService::AdPlacement)) return AdUnavailable.Raise();
    // Set before the advert is asked for, in case its callback comes at once.
    isAdShowing = true;
    WatchForRound(ads, chests, [self = Ref(*this)](bool) {
        if (self) self->isAdShowing = false;
    });
}

DailyChestAdPopupViewModel::DailyChestAdPopupViewModel(DailyChestsService& chests, IAdsService& ads,
                                                       const RewardedAdButtonViewModelFactory& adverts)
    : ChestIcon(chests.AdRoundIcon()), chests(chests), ads(ads)
{
    RewardedAdButton.Set(adverts.CreateForOperation(
        DailyChestsService::AdPlacement, [this] { return CanRequestVideo(); },
        [this] {
            WatchForRound(this->ads, this->chests, [self = Ref(*this)](bool watched) {
                // An advert that wasn't watched leaves the popup unanswered, so the player can try
                // again or choose otherwise.
                if (self && watched) self->result.TrySetResult(true);
            });
        }));
}

bool DailyChestAdPopupViewModel::CanRequestVideo() const
{
    return IsEnabled() && !result.IsAnswered() && chests.CanOpenAdRound() &&
           ads.IsRewardedReady(DailyChestsService::AdPlacement);
}

void DailyChestAdPopupViewModel::OnEnabled()
{
    IsMuted.Set(chests.IsAdOfferMuted());
    RewardedAdButton.Value()->Enable();
    WhileEnabled(ToggleMute.Subscribe([this] {
        IsMuted.Set(!IsMuted.Value());
        chests.SetAdOfferMuted(IsMuted.Value());
    }));
    WhileEnabled(StartBattle.Subscribe([this] { result.TrySetResult(true); }));
    WhileEnabled(Close.Subscribe([this] { result.TrySetResult(false); }));
}

void DailyChestAdPopupViewModel::OnDisabled()
{
    RewardedAdButton.Value()->Disable();
    // Counts only if nothing has answered before; it frees the waiting caller when the popup goes
    // away by other means.
    result.TrySetResult(false);
}

} // namespace KV
