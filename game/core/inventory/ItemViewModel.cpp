/*
 * Computes the quantity that screens show: the stored one less what reservations hold back.
 * ReserveQuantity raises the pending sum and gives out a reservation, whose SetProgress and
 * Dispose return the amount in parts through ReleaseQuantity. The factory keeps one view model for
 * each kind, so reservations made by different screens share one pending sum.
 */
#include "game/core/inventory/ItemViewModel.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"

#include <fmt/format.h>

namespace KV
{

ItemQuantityReservation::ItemQuantityReservation(ItemViewModel& owner, int amount) : owner(Keep(owner)), amount(amount)
{}

void ItemQuantityReservation::SetProgress(float progress)
{
    if (!owner || std::isnan(progress)) return;
    // In double: a float would round the largest quantity up beyond its end.
    const int target = ToInt32(static_cast<double>(Clamp01(progress)) * amount);
    // With an amount of 8, progress 0.5 releases 4, and 0.75 makes the target 6, so 2 more go.
    // Falling back to 0.25 gives 2 and ends here.
    if (target <= released) return;
    owner->ReleaseQuantity(target - std::exchange(released, target));
}

void ItemQuantityReservation::Dispose()
{
    // The owner is taken out first, so a second call finds null, and the local pointer keeps the
    // view model alive through the release.
    if (const auto held = std::exchange(owner, nullptr)) held->ReleaseQuantity(amount - released);
}

ItemViewModel::ItemViewModel(ItemData& data) : Data(data), SpendFailed(data.SpendFailed), stored(data.Quantity)
{
    UpdateQuantity();
}

void ItemViewModel::OnEnabled()
{
    WhileEnabled(stored.Subscribe([this] { UpdateQuantity(); }));
    // The stored quantity may have changed while nothing was subscribed.
    UpdateQuantity();
}

std::unique_ptr<ItemQuantityReservation> ItemViewModel::ReserveQuantity(int amount)
{
    if (amount < 0)
    {
        Log::Error(fmt::format("A negative {} quantity of {} cannot be reserved.", EnumName(Data.Type), amount), this);
        // Goes on with an empty reservation, so that the caller still gets an object and not null.
        amount = 0;
    }
    pendingQuantity += amount;
    UpdateQuantity();
    return std::make_unique<ItemQuantityReservation>(*this, amount);
}

void ItemViewModel::ReleaseQuantity(int amount)
{
    pendingQuantity -= amount;
    UpdateQuantity();
}

void ItemViewModel::UpdateQuantity()
{
    // A reservation ends with its owner, perhaps while an error passes through.
    Quantity.SetEach("A view of the player's items failed: {0}",
                     static_cast<int>(std::max<std::int64_t>(0, stored.Value() - pendingQuantity)));
}

std::shared_ptr<ItemViewModel> ItemViewModelFactory::Create(ItemType type)
{
    if (const auto* found = cache.Find(type)) return *found;
    // The right side is evaluated first, so when GetItemData throws for an unknown kind, no empty
    // entry stays in the cache.
    return cache[type] = std::make_shared<ItemViewModel>(inventory.GetItemData(type));
}

} // namespace KV
