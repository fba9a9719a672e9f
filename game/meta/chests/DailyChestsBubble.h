#pragma once

#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/core/ObservableCollection.h"
#include "engine/data/LocalizedString.h"
#include "engine/ui/UIView.h"
#include "game/hud/widgets/RewardedAdButtonViewModel.h"
#include "game/meta/chests/DailyChestsService.h"

namespace KV
{

/// A chest of the day.
class DailyChestSlotViewModel : public ViewModel
{
public:
    explicit DailyChestSlotViewModel(std::shared_ptr<Sprite> icon) : Icon(std::move(icon)) {}

    Observable<std::shared_ptr<Sprite>> Icon;
    Observable<bool> IsCurrent{false}; // the next one to earn
    Observable<bool> IsOpened{false};
    Observable<bool> IsLocked{false}; // all are done
    ReadOnly<bool> IsActive =
        Combine([](bool current, bool locked) { return current && !locked; }, IsCurrent, IsLocked);
    ObservableEvent<> OpenedNow; // its check mark comes
    Command<> CheckCompleted;    // and has come

    /// `isFresh`: one that was like this before the player saw it.
    void SetState(bool isCurrent, bool isOpened, bool isLocked, bool isFresh = false);

    /// Until the check mark stands.
    Task<> Check() const { return check ? check->GetTask() : Task<>(); }

    void CompleteCheck();

protected:
    void OnEnabled() override
    {
        WhileEnabled(CheckCompleted.Subscribe([this] { CompleteCheck(); }));
    }

private:
    std::optional<CompletionSource<>> check;

    BOOST_DESCRIBE_CLASS(DailyChestSlotViewModel, (ViewModel),
                         (Icon, IsCurrent, IsOpened, IsLocked, IsActive, OpenedNow, CheckCompleted), (), ())
};

/// The chests of the day on the start window: which are open, which is next, and when there are new ones. A tap starts
/// an advert for more of them, or explains.
class DailyChestsBubbleViewModel : public ViewModel
{
public:
    DailyChestsBubbleViewModel(DailyChestsService& chests, IAdsService& ads) : chests(chests), ads(ads) {}

    ObservableCollection<DailyChestSlotViewModel> Slots;
    Observable<bool> IsAvailable{false}, IsLocked{false}, HasCountdown{false}, ShowCountdown{false};
    Observable<std::string> CountdownText{""};
    Observable<bool> HasAdRounds{false};
    Observable<std::string> AdRoundsText{""};
    Observable<bool> IsAdFree{false};
    ReadOnly<LocalizedString> HintText =
        Map(IsLocked, [](bool isOver) { return LocalizedString(isOver ? "@Chests/NoneToday" : "@Chests/Hint"); });
    Command<> ShowHint;
    ObservableEvent<> HintRequested, AdUnavailable;

    /// All check marks stand.
    Task<> WaitForChecksAsync() const;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Refresh();
    void Rebuild();
    void ClearSlots();
    void HandleTap();

    DailyChestsService& chests;
    IAdsService& ads;
    const void* shownRow = nullptr; // tells rounds apart
    bool isAdShowing = false, hasReportedOffer = false;

    BOOST_DESCRIBE_CLASS(DailyChestsBubbleViewModel, (ViewModel),
                         (Slots, IsAvailable, IsLocked, HasCountdown, ShowCountdown, CountdownText, HasAdRounds,
                          AdRoundsText, IsAdFree, HintText, ShowHint, HintRequested, AdUnavailable),
                         (), ())
};

/// Offers another round of chests before a battle.
class DailyChestAdPopupViewModel : public ViewModel
{
public:
    DailyChestAdPopupViewModel(DailyChestsService& chests, IAdsService& ads,
                               const RewardedAdButtonViewModelFactory& adverts);

    Observable<std::shared_ptr<RewardedAdButtonViewModel>> RewardedAdButton;
    Observable<std::shared_ptr<Sprite>> ChestIcon;
    Observable<bool> IsMuted{false};
    Command<> ToggleMute, StartBattle, Close;

    /// True when the player goes to battle.
    Task<bool> WaitForBattleAsync(Token token) { return Abandonable(result.GetTask(), std::move(token)); }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    bool CanRequestVideo() const;

    DailyChestsService& chests;
    IAdsService& ads;
    CompletionSource<bool> result;

    BOOST_DESCRIBE_CLASS(DailyChestAdPopupViewModel, (ViewModel),
                         (RewardedAdButton, ChestIcon, IsMuted, ToggleMute, StartBattle, Close), (), ())
};

class DailyChestAdPopup : public Popup<DailyChestAdPopupViewModel>
{};

} // namespace KV
