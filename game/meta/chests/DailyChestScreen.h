#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/async/Tween.h"
#include "engine/core/ObservableCollection.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/binding/Binder.h"
#include "engine/ui/layout/RectTransform.h"
#include "game/core/audio/HapticsPlayer.h"
#include "game/meta/cards/ProjectileCardsRewardViewModel.h"
#include "game/meta/chests/ChestStage.h"
#include "game/meta/chests/DailyChestsService.h"

namespace KV
{

/// Something that comes out of a chest: a tile that flies to its place once it is revealed.
class DailyChestRewardViewModel : public ViewModel
{
public:
    Observable<bool> IsRevealed{false};
    ObservableEvent<> FinishReveal; // it lies there at once

    void RevealAtOnce()
    {
        FinishReveal.Raise();
        IsRevealed.Set(true);
    }

    virtual RewardContentViewModel& Content() = 0;

private:
    BOOST_DESCRIBE_CLASS(DailyChestRewardViewModel, (ViewModel), (IsRevealed, FinishReveal), (), ())
};

class DailyChestCardViewModel : public DailyChestRewardViewModel
{
public:
    explicit DailyChestCardViewModel(std::shared_ptr<ProjectileCardsRewardViewModel> tile) : Tile(std::move(tile)) {}

    Observable<std::shared_ptr<ProjectileCardsRewardViewModel>> Tile;

    RewardContentViewModel& Content() override { return *Tile.Value(); }

private:
    BOOST_DESCRIBE_CLASS(DailyChestCardViewModel, (DailyChestRewardViewModel), (Tile), (), ())
};

/// What cards that fitted nowhere have become: coins, or whatever else the configuration says.
class DailyChestSoftCurrencyViewModel : public DailyChestRewardViewModel
{
public:
    explicit DailyChestSoftCurrencyViewModel(std::shared_ptr<RewardContentViewModel> tile) : Tile(std::move(tile)) {}

    Observable<std::shared_ptr<RewardContentViewModel>> Tile;

    RewardContentViewModel& Content() override { return *Tile.Value(); }

private:
    BOOST_DESCRIBE_CLASS(DailyChestSoftCurrencyViewModel, (DailyChestRewardViewModel), (Tile), (), ())
};

/// One chest bursts open, its cards fly out, and the player takes them.
class DailyChestScreenViewModel : public ViewModel
{
public:
    using Factory = Engine::Factory<DailyChestScreenViewModel>;

    DailyChestScreenViewModel(std::shared_ptr<DailyChest> chest, std::shared_ptr<ChestStagePresentation> presentation,
                              DailyChestsService& chests, const ProjectileCardsRewardViewModel::Factory& cards,
                              const RewardContentViewModelFactory& tiles, const HapticsPlayer& haptics)
        : chest(std::move(chest)), presentation(std::move(presentation)), chests(chests), cards(cards), tiles(tiles),
          haptics(haptics)
    {}

    ObservableCollection<DailyChestRewardViewModel> Cards;
    Observable<bool> HasChestStruck{false}, HasChestBurst{false}, AreCardsOut{false}, ShowContinue{false};
    Command<> Continue;

    /// Once, when the window stands.
    void BeginReveal();

    /// True when the player has taken what was in it, false when the window went before or the chest failed.
    Task<bool> WaitForResultAsync(Token token);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Task<> FollowStrikeAsync(Token activity);
    Task<> FollowBurstAsync(Token activity);
    Task<> RevealAsync(Token activity);
    Task<> DealAsync(Token activity);
    Task<> TakeAsync(Token activity);
    void OpenChest();

    std::shared_ptr<DailyChest> chest;
    std::shared_ptr<ChestStagePresentation> presentation;
    DailyChestsService& chests;
    const ProjectileCardsRewardViewModel::Factory cards;
    const RewardContentViewModelFactory& tiles;
    const HapticsPlayer& haptics;
    CompletionSource<bool> result;
    bool hasBegun = false;

    BOOST_DESCRIBE_CLASS(DailyChestScreenViewModel, (ViewModel),
                         (Cards, HasChestStruck, HasChestBurst, AreCardsOut, ShowContinue, Continue), (), ())
};

class DailyChestScreen : public Window<DailyChestScreenViewModel>, public IShowsChests
{};

/// The point from which the cards below fly.
class DailyChestCardOrigin : public Component
{
    BOOST_DESCRIBE_CLASS(DailyChestCardOrigin, (Component), (), (), ())
};

/// Lets a card fly from there to its place when it is revealed.
class DailyChestCardDropBinder : public Binder
{
public:
    void OnDisabled() override;

protected:
    void DeclareBindings() override;

private:
    void Fly();
    void Settle(float alpha);
    Vec2 FindOrigin() const;

    VariableSlot<bool> isRevealed;
    EventSlot<> finishReveal;
    Ref<RectTransform> root;
    Ref<CanvasGroup> canvasGroup;
    float flightDuration = 0.28f, scaleDuration = 0.3f, rotationDuration = 0.3f, fadeDuration = 0.06f;
    Ease flightEase = Ease::OutCubic, scaleEase = Ease::OutBack, rotationEase = Ease::OutCubic;
    float startScale = 0.35f; // of its own
    float startAngle = -14;
    bool isSettled = false;
    std::array<Tween, 4> tweens;

    BOOST_DESCRIBE_CLASS(DailyChestCardDropBinder, (Binder), (), (),
                         (isRevealed, finishReveal, root, canvasGroup, flightDuration, flightEase, scaleDuration,
                          scaleEase, startScale, rotationDuration, rotationEase, startAngle, fadeDuration))
};

} // namespace KV
