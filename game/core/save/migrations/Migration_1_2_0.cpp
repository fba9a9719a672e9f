/*
 * Exchanges components for soft currency at a fixed rate, in the inventory and in the reward lists
 * of battle receipts. Each place loses its component entries first and then has the payout added
 * to its soft currency, which is created if absent. Sums are formed in 64 bits and limited to int
 * when stored.
 */
#include "game/core/save/migrations/Migration_1_2_0.h"

#include "game/core/save/migrations/TreeTools.h"

#include <algorithm>

using namespace Engine;

namespace KV
{

namespace
{

constexpr int SoftCurrency = 1, Components = 3; // types of items
constexpr std::int64_t SoftPerComponent = 20;

bool MigrateInventory(boost::json::object& record)
{
    boost::json::object* inventory = FindObject(record, "Inventory");
    boost::json::object* items = inventory ? FindObject(*inventory, "Items") : nullptr;
    if (!items) return false;

    // Has to be read before the entry is erased. 10 components beside 50 soft currency become 50 +
    // 20 * 10 = 250.
    const std::int64_t components = ReadAmount(*items, "3");
    // An entry of 0, or one that isn't an integer, is still removed and counts as a change, but
    // pays nothing.
    if (items->stable_erase("3") == 0) return false;
    if (components > 0) (*items)["1"] = LimitedAmount(ReadAmount(*items, "1") + SoftPerComponent * components);
    return true;
}

bool IsOfType(const JsonValue& reward, int type)
{
    // An object without an integer "Item" reads as 0, which is neither of the two types.
    return reward.is_object() && ReadAmount(reward.get_object(), "Item") == type;
}

/// Takes all components out of a list of rewards and tells how many there were.
std::int64_t TakeComponents(boost::json::array& rewards)
{
    std::int64_t count = 0;
    for (auto reward = rewards.begin(); reward != rewards.end();)
        if (IsOfType(*reward, Components))
        {
            count = LimitedAmount(count + ReadAmount(reward->get_object(), "Value"));
            // The erasure moves the later elements down and returns the next one, so only the
            // other branch advances.
            reward = rewards.erase(reward);
        }
        else
            reward++;
    return count;
}

bool MigrateRewards(boost::json::array& rewards)
{
    const std::int64_t components = TakeComponents(rewards);
    if (components <= 0) return false;

    auto soft = std::ranges::find_if(rewards, [](const JsonValue& reward) { return IsOfType(reward, SoftCurrency); });
    // The insertion may move the array's storage, so the iterator it returns replaces the old one.
    // The new entry has no "Value" yet, which reads as 0 below.
    if (soft == rewards.end()) soft = rewards.insert(soft, boost::json::object{{"Item", SoftCurrency}});
    boost::json::object& entry = soft->get_object();
    entry["Value"] = LimitedAmount(ReadAmount(entry, "Value") + SoftPerComponent * components);
    return true;
}

bool MigrateBattleRewards(boost::json::object& record)
{
    boost::json::object* rewards = FindObject(record, "BattleRewards");
    boost::json::array* receipts = rewards ? FindArray(*rewards, "Receipts") : nullptr;
    if (!receipts) return false;

    bool isChanged = false;
    for (JsonValue& receipt : *receipts)
        for (const std::string_view list : {"Resources", "LossResources", "BonusResources"})
            if (boost::json::array* rewards = receipt.is_object() ? FindArray(receipt.get_object(), list) : nullptr)
                isChanged = MigrateRewards(*rewards) || isChanged;
    return isChanged;
}

} // namespace

bool Migration_1_2_0::Change(boost::json::object& record) const
{
    // Kept in a variable so that both parts run, whatever the first one finds.
    const bool hasNewItems = MigrateInventory(record);
    return MigrateBattleRewards(record) || hasNewItems;
}

} // namespace KV
