/*
 * Makes two independent edits to a record: a name nobody chose is removed, with a generated one
 * kept under its own key, and the prices of past purchases are added up into SpentCents. Prices
 * come from the lookup given to the constructor, so a product it doesn't find adds nothing.
 */
#include "game/core/save/migrations/Migration_1_1_1.h"

#include "game/core/save/migrations/TreeTools.h"

#include <algorithm>
#include <map>
#include <string>

using namespace Engine;

namespace KV
{

namespace
{

/// "Player#123"
bool IsGenerated(std::string_view name)
{
    constexpr std::string_view beginning = "Player#";
    // The bare prefix is refused here, since all_of is true for an empty rest.
    if (!name.starts_with(beginning) || name == beginning) return false;
    name.remove_prefix(beginning.size());
    return std::ranges::all_of(name, [](char c) { return '0' <= c && c <= '9'; });
}

bool MigrateName(boost::json::object& record)
{
    boost::json::object* profile = FindObject(record, "PlayerProfile");
    const JsonValue* member = profile ? profile->if_contains("Name") : nullptr;
    if (!member || !member->is_string()) return false;

    // A copy, because the insertion and the erasure below would both invalidate a reference into
    // the tree.
    const std::string name(member->get_string());
    const bool isGenerated = IsGenerated(name);
    if (!isGenerated && name != "You" && name != "Player" && name != "Player1") return false;
    // A GeneratedName that already has text wins. Without one, operator[] adds a null member,
    // which is then filled.
    if (isGenerated)
        if (JsonValue& known = (*profile)["GeneratedName"]; known.is_null() || known == "") known = name;
    profile->stable_erase("Name");
    return true;
}

} // namespace

bool Migration_1_1_1::Change(boost::json::object& record) const
{
    // Called before the return, so that || can't skip either of the two edits.
    const bool hasNewName = MigrateName(record);
    return MigrateSpent(record) || hasNewName;
}

/// Consumables count for each time they were bought, the others once, however often they appear.
bool Migration_1_1_1::MigrateSpent(boost::json::object& record) const
{
    boost::json::object* purchases = FindObject(record, "Purchases");
    if (!purchases || purchases->contains("SpentCents")) return false;

    std::int64_t cents = 0;
    std::map<std::string, int> lasting; // the price of each product
    // A consumable at 99 in two transactions and a lasting product at 499 in both lists give 2 *
    // 99 + 499 = 697.
    const auto add = [&](const JsonValue& id, bool isTransaction) {
        if (!id.is_string()) return;
        const std::optional<Product> product = findProduct(id.get_string());
        if (!product) return;
        if (!product->IsConsumable)
            lasting[std::string(id.get_string())] = product->FallbackCents;
        else if (isTransaction)
            cents += product->FallbackCents;
    };
    if (const boost::json::object* transactions = FindObject(*purchases, "Transactions"))
        for (const auto& [transaction, id] : *transactions)
            add(id, true);
    if (const boost::json::array* owned = FindArray(*purchases, "OwnedProducts"))
        for (const JsonValue& id : *owned)
            add(id, false);

    for (const auto& [id, price] : lasting)
        cents += price;
    // With nothing to count, the key stays absent instead of becoming 0.
    if (cents == 0) return false;
    (*purchases)["SpentCents"] = LimitedAmount(cents);
    return true;
}

} // namespace KV
