#include "game/hud/items/RewardContentViewModel.h"

#include "engine/core/Errors.h"

namespace KV
{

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
    if (!item) throw ArgumentError("Unsupported reward content type.", "content");
    switch (item->Type)
    {
    case ItemType::SoftCurrency:
        return Make<SoftCurrencyRewardViewModel>(item);
    case ItemType::HardCurrency:
        return Make<HardCurrencyRewardViewModel>(item);
    case ItemType::Components:
        return Make<ComponentsRewardViewModel>(item);
    default:
        throw ArgumentOutOfRangeError("content", EnumName(item->Type), "Unsupported inventory reward type.");
    }
}

template <class T>
std::shared_ptr<T> RewardContentViewModelFactory::Make(const std::shared_ptr<const InventoryItemContent>& content) const
{
    return std::make_shared<T>(content, items.Create(content->Type)->Data.Config.DefaultIcon.Load(),
                               flows.Create(content->Type));
}

} // namespace KV
