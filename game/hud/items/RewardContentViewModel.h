#pragma once

#include "game/core/inventory/InventoryItemContent.h"
#include "game/hud/items/ItemFlowAnimationViewModel.h"

namespace KV
{

/// A tile that shows something the player receives, and how he receives it. Whoever grants it says when:
///
///     tile->PrepareGrantingAnimation();
///     contents.Process(*tile->Content, "level_up");
///     co_await tile->PlayGrantingAnimation(token);
class RewardContentViewModel : public ViewModel
{
public:
    explicit RewardContentViewModel(std::shared_ptr<const IGameContent> content) : Content(std::move(content)) {}

    const std::shared_ptr<const IGameContent> Content;

    virtual void PrepareGrantingAnimation() {}

    virtual Task<> PlayGrantingAnimation(Token) { return {}; }

private:
    BOOST_DESCRIBE_CLASS(RewardContentViewModel, (ViewModel), (), (), ())
};

/// Ends when the last of them has flown. All was granted before, so one that fails is only logged: the player goes on.
Task<> PlayGrantingAnimations(std::vector<std::shared_ptr<RewardContentViewModel>> rewards, Token token);

/// So many of an item, which fly to the currency panel.
class InventoryRewardViewModel : public RewardContentViewModel
{
public:
    using DescribedAs = InventoryRewardViewModel;

    InventoryRewardViewModel(std::shared_ptr<const InventoryItemContent> content, std::shared_ptr<Sprite> icon,
                             std::shared_ptr<ItemFlowAnimationViewModel> flight);

    const ItemType Type;
    Observable<int> Quantity;
    Observable<std::shared_ptr<Sprite>> Icon;
    Observable<std::shared_ptr<ItemFlowAnimationViewModel>> RewardDropAnimation;

    void PrepareGrantingAnimation() override { RewardDropAnimation.Value()->Prepare(Quantity.Value()); }

    Task<> PlayGrantingAnimation(Token token) override { return RewardDropAnimation.Value()->PlayAsync(token); }

protected:
    void OnDisabled() override { RewardDropAnimation.Value()->ReleasePrepared(); }

private:
    BOOST_DESCRIBE_CLASS(InventoryRewardViewModel, (RewardContentViewModel), (Quantity, Icon, RewardDropAnimation), (),
                         ())
};

// Views may show each in a way of its own.

class SoftCurrencyRewardViewModel : public InventoryRewardViewModel
{
public:
    using InventoryRewardViewModel::InventoryRewardViewModel;
};

class HardCurrencyRewardViewModel : public InventoryRewardViewModel
{
public:
    using InventoryRewardViewModel::InventoryRewardViewModel;
};

class ComponentsRewardViewModel : public InventoryRewardViewModel
{
public:
    using InventoryRewardViewModel::InventoryRewardViewModel;
};

/// Makes the tile for items. ArgumentError for any other content, ArgumentOutOfRangeError for items without a counter.
class RewardContentViewModelFactory
{
public:
    RewardContentViewModelFactory(ItemViewModelFactory& items, ItemFlowViewModelFactory& flows)
        : items(items), flows(flows)
    {}

    std::shared_ptr<RewardContentViewModel> Create(const std::shared_ptr<const IGameContent>& content) const;

private:
    template <class T>
    std::shared_ptr<T> Make(const std::shared_ptr<const InventoryItemContent>& content) const;

    ItemViewModelFactory& items;
    ItemFlowViewModelFactory& flows;
};

} // namespace KV
