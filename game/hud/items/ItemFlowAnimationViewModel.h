#pragma once

#include "engine/core/Command.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/core/inventory/ItemViewModel.h"
#include "game/hud/items/CurrencyPanelVisibility.h"
#include "game/hud/items/ItemFlowAnimation.h"

namespace KV
{

/// Lets a reward fly to its counter in the currency panel, whose number climbs as the icons land. First the flight is
/// prepared, then the reward granted, then it flies:
///
///     flight->Prepare(500);                                  // the counter stays at what it shows
///     inventory.Add(ItemType::SoftCurrency, 500, "chest");
///     co_await flight->PlayAsync(Activity());
///
/// However a flight ends, or without a view, the counter then shows all. Another one on the same view model ends it.
class ItemFlowAnimationViewModel : public ViewModel
{
public:
    /// Flies for the looks only, to a target that somebody names.
    explicit ItemFlowAnimationViewModel(FlowTargetRegistry& targets) : targets(targets) {}

    ItemFlowAnimationViewModel(FlowTargetRegistry& targets, std::shared_ptr<ItemViewModel> item,
                               CurrencyPanelVisibilityState& panel);

    Observable<float> Progress{0};
    Observable<bool> IsPlaying{false};
    Observable<std::string> FlowSourceElementId, FlowTargetElementId;
    ObservableEvent<std::shared_ptr<ItemFlowAnimationRequest>> Play; // for an ItemFlowAnimationBinder

    void Prepare(int quantity);
    void Prepare(const FlowAnimationData& data);

    /// Ends with the flight. The token ends only the wait.
    Task<> PlayAsync(Token wait);

    /// Ends a frame after all icons have appeared: they fly on by themselves.
    Task<> LaunchAsync(Token wait);

    void Cancel();

    /// What was prepared won't fly: the counter shows it at once.
    void ReleasePrepared() { prepared.reset(); }

protected:
    void OnDisabled() override { ReleasePrepared(); }

private:
    Task<> FlyAsync(std::function<void()> spawned);
    Task<> FlyToPanelAsync(std::shared_ptr<ItemQuantityReservation> reservation, std::function<void()> spawned,
                           Token flight);
    CurrencyMask Counter() const;

    FlowTargetRegistry& targets;
    std::shared_ptr<ItemViewModel> item; // null: for the looks only
    Ref<CurrencyPanelVisibilityState> panel;
    FlowAnimationData data;
    std::shared_ptr<ItemQuantityReservation> prepared;
    CancellationSource playing;

    BOOST_DESCRIBE_CLASS(ItemFlowAnimationViewModel, (ViewModel),
                         (Progress, IsPlaying, FlowSourceElementId, FlowTargetElementId, Play), (), ())
};

class ItemFlowViewModelFactory
{
public:
    ItemFlowViewModelFactory(ItemViewModelFactory& items, CurrencyPanelVisibilityState& panel,
                             FlowTargetRegistry& targets)
        : items(items), panel(panel), targets(targets)
    {}

    std::shared_ptr<ItemFlowAnimationViewModel> Create(ItemType type) const
    {
        return std::make_shared<ItemFlowAnimationViewModel>(targets, items.Create(type), panel);
    }

    std::shared_ptr<ItemFlowAnimationViewModel> CreateVisual() const
    {
        return std::make_shared<ItemFlowAnimationViewModel>(targets);
    }

private:
    ItemViewModelFactory& items;
    CurrencyPanelVisibilityState& panel;
    FlowTargetRegistry& targets;
};

} // namespace KV
