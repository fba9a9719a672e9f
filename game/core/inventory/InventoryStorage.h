#pragma once

#include "engine/core/Command.h"
#include "engine/core/Observable.h"
#include "engine/core/OrderedMap.h"
#include "game/core/inventory/InventoryConfig.h"
#include "game/core/save/DeferredNotifications.h"
#include "game/core/save/SaveData.h"

#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace KV
{

/// One kind of item: how many the player has.
struct ItemData : Living
{
    ItemData(ItemType type, const ItemConfig& config) : Type(type), Config(config), Quantity(config.InitialQuantity) {}

    const ItemType Type;
    const ItemConfig Config;
    Observable<int> Quantity;
    ObservableEvent<> SpendFailed; // somebody wanted more than there is
};

/// What has changed, and why.
struct ItemQuantityChange
{
    ItemType Type;
    int Before, Delta;
    std::string Source;
};

/// The player's currencies and countable items. Every change of a quantity in the game goes through here, with a short
/// text that names its cause ("battle_reward"): analytics and the currency panel live on these notifications. All
/// quantities of one operation change first, then everybody is told. No amount may be negative, and a kind that isn't
/// configured is a KeyNotFoundError unless said otherwise.
class InventoryStorage : public Living, public ISavable
{
public:
    explicit InventoryStorage(std::shared_ptr<InventoryConfig> config);

    ItemData* TryGetItemData(ItemType type) const; // null when it isn't configured
    ItemData& GetItemData(ItemType type) const;

    bool Has(const ItemValue& value) const { return Has(value.Item, value.Value); }

    /// False also for a kind that isn't configured.
    bool Has(ItemType type, int amount) const;

    /// All of them together.
    bool Has(std::span<const ItemValue> values) const;

    void Add(const ItemValue& value, std::string_view source) { Add(value.Item, value.Value, source); }

    void Add(ItemType type, int amount, std::string_view source);
    void Set(ItemType type, int value, std::string_view source);

    /// Rewards must not fail: what isn't configured or negative is logged and left out, and so is what the purse can't
    /// hold. Returns what was added.
    std::vector<ItemValue> AddWhatFits(std::span<const ItemValue> values, std::string_view source);

    /// False, with SpendFailed of the item, when there is too little; then nothing changes.
    bool TrySpend(const ItemValue& value, std::string_view source) { return TrySpend(value.Item, value.Value, source); }

    bool TrySpend(ItemType type, int amount, std::string_view source);

    /// All or nothing. Every item that falls short raises its SpendFailed.
    bool TrySpend(std::span<const ItemValue> values, std::string_view source);

    /// Pays for something that `deliver` brings. An error of that reaches the caller, and the price goes back, unless
    /// `hasArrived` says that it isn't owed.
    bool TryBuy(const ItemValue& price, std::string_view source, const std::function<void()>& deliver,
                const std::function<bool()>& hasArrived);

    NotificationDeferral DeferNotifications() { return NotificationDeferral(notifications); }

    Event<ItemQuantityChange> ItemQuantityChanged;

    /// From a save: the quantity of each configured kind, or its initial one. Only views hear of it.
    void Load(const SaveData& data) override;
    void Save(SaveData& data) override;

private:
    using Totals = OrderedMap<ItemType, int>;

    static Totals Aggregate(std::span<const ItemValue> values);
    bool HasTotals(const Totals& totals, bool notifyFailure) const;
    void Set(ItemData& item, int value, std::string_view source);
    void Publish(ItemData& item, int before, int delta, std::string_view source);

    OrderedMap<ItemType, std::unique_ptr<ItemData>> items;
    DeferredNotifications notifications;
};

} // namespace KV
