/*
 * Makes the tiles for rewards and plays the flights of several together. The factory chooses the
 * tile class by item type and hands it an icon and a flight. PlayGrantingAnimations collects one
 * task for each tile and then settles them in turn.
 */
#include "game/hud/items/RewardContentViewModel.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"

namespace KV
{

namespace
{

// As a coroutine with its own reference it keeps the tile alive until the flight has ended.
Task<> PlayOne(std::shared_ptr<RewardContentViewModel> reward, Token token)
{
    co_await reward->PlayGrantingAnimation(token);
}

} // namespace

Task<> PlayGrantingAnimations(std::vector<std::shared_ptr<RewardContentViewModel>> rewards, Token token)
{
    std::vector<Task<>> flights;
    for (const auto& reward : rewards)
        flights.push_back(PlayOne(reward, token));
    // Settle hands a failure back as an Outcome, so the loop still reaches the flights after it.
    for (const Task<>& flight : flights)
        if (const Outcome<> flown = co_await Settle(flight); flown.IsFailed()) Log::Exception(flown.Failure());
}

// The base gets a copy of content, since the initialisers after it still read it.
InventoryRewardViewModel::InventoryRewardViewModel(std::shared_ptr<const InventoryItemContent> content,
                                                   std::shared_ptr<Sprite> icon,
                                                   std::shared_ptr<ItemFlowAnimationViewModel> flight)
    : RewardContentViewModel(content), Type(content->Type), Quantity(content->Amount), Icon(std::move(icon)),
      RewardDropAnimation(std::move(flight))
{}

std::shared_ptr<RewardContentViewModel>
RewardContentViewModelFactory::Create(const std::shared_ptr<const IGameContent>& content) const
{
    const auto item = std::dynamic_pointer_cast<const InventoryItemContent>(content);
    // Null content ends up here too, because the cast yields null for it.
    if (!item) throw ArgumentError("Unsupported reward content type.", "content");
    switch (item->Type)
    {
    case ItemType::SoftCurrency:
        return Make<SoftCurrencyRewardViewModel>(item);
    case ItemType::HardCurrency:
        return Make<HardCurrencyRewardViewModel>(item);
    case ItemType::Components:
        return Make<ComponentsRewardViewModel>(item);
    case ItemType::None:
        break;
    }
    // Reached by None and by a value without a case.
    throw ArgumentOutOfRangeError("content", EnumName(item->Type), "Unsupported inventory reward type.");
}

template <class T>
std::shared_ptr<T> RewardContentViewModelFactory::Make(const std::shared_ptr<const InventoryItemContent>& content) const
{
    // A new flight for each tile: tiles that shared one would cancel each other.
    return std::make_shared<T>(content, items.Create(content->Type)->Data.Config.DefaultIcon.Load(),
                               flows.Create(content->Type));
}

} // namespace KV
