/*
 * Keeps the quantity of each configured item kind and announces its changes. The public operations
 * check their amounts, find the item and end in the private Set or, for several kinds at once, in
 * silent writes followed by Publish. Publish hands both the view notification and the change event
 * to one shared notifications object, which a deferral can hold back until an operation is
 * complete. Load goes past that object and raises no change event.
 */
#include "game/core/inventory/InventoryStorage.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/core/Math.h"

#include <algorithm>
#include <fmt/format.h>
#include <limits>

namespace KV
{

namespace
{

void ValidateAmount(int amount)
{
    if (amount < 0) throw ArgumentOutOfRangeError("amount", std::to_string(amount));
}

} // namespace

InventoryStorage::InventoryStorage(std::shared_ptr<InventoryConfig> config)
{
    for (const InventoryItemConfig& item : config->Items)
    {
        ValidateAmount(item.Config.InitialQuantity);
        // Add gives false for a type that is already there, so a kind listed twice stops the
        // construction instead of one entry quietly winning.
        if (!items.Add(item.Type, std::make_unique<ItemData>(item.Type, item.Config)))
            throw ArgumentError("An item type is configured twice: " + std::string(EnumName(item.Type)) + ".",
                                "config");
    }
}

ItemData* InventoryStorage::TryGetItemData(ItemType type) const
{
    const auto* found = items.Find(type);
    return found ? found->get() : nullptr;
}

ItemData& InventoryStorage::GetItemData(ItemType type) const
{
    ItemData* found = TryGetItemData(type);
    if (!found) throw KeyNotFoundError("There are no items of type " + std::string(EnumName(type)) + ".");
    return *found;
}

bool InventoryStorage::Has(ItemType type, int amount) const
{
    ValidateAmount(amount);
    const ItemData* item = TryGetItemData(type);
    // An unknown kind fails even for an amount of 0.
    return item && item->Quantity.Value() >= amount;
}

bool InventoryStorage::Has(std::span<const ItemValue> values) const
{
    // Unlike the form for a single kind, this throws for one that isn't configured, since
    // HasTotals looks items up with GetItemData.
    return HasTotals(Aggregate(values), false);
}

void InventoryStorage::Add(ItemType type, int amount, std::string_view source)
{
    ValidateAmount(amount);
    ItemData& item = GetItemData(type);
    Set(item, CheckedAdd(item.Quantity.Value(), amount), source);
}

std::vector<ItemValue> InventoryStorage::AddWhatFits(std::span<const ItemValue> values, std::string_view source)
{
    // Held for the whole loop, so that nobody is told of the first reward while later ones are
    // still missing.
    const NotificationDeferral deferral = DeferNotifications();
    std::vector<ItemValue> added;
    for (const ItemValue& value : values)
    {
        ItemData* item = TryGetItemData(value.Item);
        if (!item || value.Value < 0)
        {
            Log::Error(fmt::format("A reward was left out ({}): {} {}.", source, value.Value, EnumName(value.Item)));
            continue;
        }
        const int before = item->Quantity.Value();
        // Quantities are kept at 0 or more, so the subtraction can't overflow. With 2147483640
        // held, a reward of 10 is cut to 7, and 7 is what the result reports.
        const int amount = std::min(value.Value, std::numeric_limits<int>::max() - before);
        if (amount == 0) continue;
        Set(*item, before + amount, source);
        added.push_back({value.Item, amount});
    }
    return added;
}

void InventoryStorage::Set(ItemType type, int value, std::string_view source)
{
    ValidateAmount(value);
    Set(GetItemData(type), value, source);
}

bool InventoryStorage::TrySpend(ItemType type, int amount, std::string_view source)
{
    ValidateAmount(amount);
    ItemData& item = GetItemData(type);
    if (item.Quantity.Value() < amount)
    {
        item.SpendFailed.Raise();
        return false;
    }
    Set(item, item.Quantity.Value() - amount, source);
    return true;
}

bool InventoryStorage::TrySpend(std::span<const ItemValue> values, std::string_view source)
{
    // Totals for each kind come first: with 50 held, two prices of 30 would each pass alone, but
    // their total of 60 fails and nothing is spent.
    const Totals totals = Aggregate(values);
    if (!HasTotals(totals, true)) return false;

    struct Spent
    {
        ItemData* Item;
        int Before, Total;
    };

    std::vector<Spent> spent;
    // Totals of 0 are skipped, so they announce no change. The old quantity is kept because the
    // item already holds the new one when Publish needs it.
    for (const auto& [type, total] : totals)
        if (total != 0)
        {
            ItemData& item = GetItemData(type);
            spent.push_back({&item, item.Quantity.Value(), total});
        }
    // All quantities are written before the first Publish, so a listener that looks at the
    // inventory finds the whole price gone.
    for (const Spent& one : spent)
        one.Item->Quantity.SetSilently(one.Before - one.Total);
    for (const Spent& one : spent)
        Publish(*one.Item, one.Before, -one.Total, source);
    return true;
}

bool InventoryStorage::TryBuy(const ItemValue& price, std::string_view source, const std::function<void()>& deliver,
                              const std::function<bool()>& hasArrived)
{
    // Comes before the spending, so that it covers the payment, the delivery and a possible refund
    // alike.
    const NotificationDeferral deferral = DeferNotifications();
    if (!TrySpend(price, source)) return false;
    try
    {
        deliver();
    }
    catch (...)
    {
        // hasArrived is asked only after deliver has thrown; if it says true, the price stays
        // paid. A refund goes through Add and is thus a change of its own under the same source.
        if (!hasArrived()) Add(price, source);
        throw;
    }
    return true;
}

InventoryStorage::Totals InventoryStorage::Aggregate(std::span<const ItemValue> values)
{
    Totals totals;
    for (const ItemValue& value : values)
    {
        ValidateAmount(value.Value);
        int& total = totals[value.Item];
        total = CheckedAdd(total, value.Value);
    }
    return totals;
}

bool InventoryStorage::HasTotals(const Totals& totals, bool notifyFailure) const
{
    bool hasAll = true;
    // The loop goes on after the first shortfall, so that with notifyFailure each kind that falls
    // short raises its SpendFailed. A plain Has stays silent.
    for (const auto& [type, total] : totals)
    {
        ItemData& item = GetItemData(type);
        if (item.Quantity.Value() >= total) continue;
        hasAll = false;
        if (notifyFailure) item.SpendFailed.Raise();
    }
    return hasAll;
}

void InventoryStorage::Set(ItemData& item, int value, std::string_view source)
{
    const int before = item.Quantity.Value();
    // Setting the present value announces nothing, so analytics gets no change with a delta of 0.
    if (value == before) return;
    item.Quantity.SetSilently(value);
    Publish(item, before, value - before, source);
}

void InventoryStorage::Publish(ItemData& item, int before, int delta, std::string_view source)
{
    notifications.Notify(item.Quantity);
    notifications.Raise(ItemQuantityChanged, {item.Type, before, delta, std::string(source)});
}

void InventoryStorage::Load(const SaveData& data)
{
    // A kind that the save lacks gets its initial quantity, and a negative saved one becomes 0.
    // Views are told in a second loop, when all quantities are in place.
    for (auto& [type, item] : items)
    {
        const int* quantity = data.Inventory.Items.Find(static_cast<std::uint8_t>(type));
        item->Quantity.SetSilently(quantity ? std::max(0, *quantity) : item->Config.InitialQuantity);
    }
    for (auto& [type, item] : items)
        item->Quantity.NotifyEach("A view of the player's items failed: {0}");
}

void InventoryStorage::Save(SaveData& data)
{
    OrderedMap<std::uint8_t, int>& saved = data.Inventory.Items;
    // Cleared first, so that entries of kinds that aren't configured leave the save.
    saved.Clear();
    for (const auto& [type, item] : items)
        saved[static_cast<std::uint8_t>(type)] = item->Quantity.Value();
}

} // namespace KV
