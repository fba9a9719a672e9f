/*
 * Gives a strict JSON reader and writer two extra conversions, one for acquisition methods and one
 * for gates. When reading, the text under "type" picks the class to build, and the other keys fill
 * it. When writing, dynamic casts find the class and give back the same shape. Reading goes
 * through Try, so a failure inside a reader becomes a null, and the conversion decides what that
 * null means: a log entry for a method, a JsonError for a gate.
 */
#include "game/meta/remote/MetaJson.h"

#include "engine/core/Log.h"
#include "game/core/adverts/RewardedRequirement.h"
#include "game/core/inventory/InventoryItemRequirement.h"
#include "game/core/purchases/IapRequirement.h"
#include "game/meta/acquisition/PlayerLevelRestriction.h"

#include <boost/json.hpp>

namespace KV
{

namespace
{

using Method = std::shared_ptr<IRequirement>;
using Gate = std::shared_ptr<IRestriction>;

// Reads one key with the plain strict rules, as the values asked for here are simple ones. A
// missing key makes `at` throw, which Try turns into a null for the whole method or gate.
template <class T>
T Get(const JsonValue& from, std::string_view key)
{
    return ReadTree<T>(from.as_object().at(key), Json::Strict);
}

// Throws instead of giving null, so that a purchase is not read without its product.
std::shared_ptr<IapProductConfig> FindProduct(const IapProductsConfig& products, const std::string& id)
{
    const auto product = products.Find(id);
    if (!product) throw KeyNotFoundError("There is no product " + id + ".");
    return product;
}

/// Null for one of an unknown kind.
Method ReadMethod(const JsonValue& from, const IapProductsConfig& products)
{
    const auto type = Get<std::string>(from, "type");
    if (type == "automatic") return std::make_shared<AutomaticRequirement>();
    if (type == "inventory")
    {
        const auto price = std::make_shared<InventoryItemRequirement>();
        price->Value = {Get<ItemType>(from, "resource"), Get<int>(from, "amount")};
        return price;
    }
    if (type == "rewarded")
    {
        const auto advert = std::make_shared<RewardedRequirement>();
        advert->Placement = Get<AdsPlacement>(from, "placement");
        return advert;
    }
    if (type == "iap")
    {
        const auto purchase = std::make_shared<IapRequirement>();
        purchase->Product = FindProduct(products, Get<std::string>(from, "productId"));
        return purchase;
    }
    return nullptr;
}

// A null pointer fails every cast and is written as a JSON null, as is a method of another class.
// A purchase without a product still keeps its type, with a null productId.
JsonValue WriteMethod(const IRequirement* method)
{
    if (dynamic_cast<const AutomaticRequirement*>(method)) return {{"type", "automatic"}};
    if (const auto* price = dynamic_cast<const InventoryItemRequirement*>(method))
        return {{"type", "inventory"}, {"resource", EnumName(price->Value.Item)}, {"amount", price->Value.Value}};
    if (const auto* advert = dynamic_cast<const RewardedRequirement*>(method))
        return {{"type", "rewarded"}, {"placement", EnumName(advert->Placement)}};
    if (const auto* purchase = dynamic_cast<const IapRequirement*>(method))
        return {{"type", "iap"}, {"productId", purchase->Product ? JsonValue(purchase->Product->Id()) : JsonValue()}};
    return nullptr;
}

/// Null for one of an unknown kind.
Gate ReadGate(const JsonValue& from)
{
    const auto type = Get<std::string>(from, "type");
    if (type == "playerLevel")
    {
        const auto gate = std::make_shared<PlayerLevelRestriction>();
        gate->RequiredLevel = Get<int>(from, "level");
        return gate;
    }
    if (type == "bool")
    {
        const auto gate = std::make_shared<BoolRestriction>();
        gate->Pass = Get<bool>(from, "pass");
        return gate;
    }
    return nullptr;
}

// Unlike WriteMethod, it throws for a null or another class.
JsonValue WriteGate(const IRestriction* gate)
{
    if (const auto* level = dynamic_cast<const PlayerLevelRestriction*>(gate))
        return {{"type", "playerLevel"}, {"level", level->RequiredLevel}};
    if (const auto* flag = dynamic_cast<const BoolRestriction*>(gate)) return {{"type", "bool"}, {"pass", flag->Pass}};
    throw JsonError("Unsupported acquisition gate.");
}

/// Null also for one that lacks something.
template <class Read>
auto Try(Read read) -> decltype(read())
{
    try
    {
        return read();
    }
    catch (const std::exception&)
    {
        return nullptr;
    }
}

} // namespace

Json MetaJson(std::shared_ptr<IapProductsConfig> products)
{
    Json dialect = Json::Strict;
    // The reader holds its own share of `products`, which therefore lives as long as the
    // conversion does. It must not be null, since reading a method dereferences it.
    dialect.Convert<Method>(
        [products](const JsonValue& from, Method& to) {
            to = Try([&] { return ReadMethod(from, *products); });
            if (!to)
                Log::Error("[Meta] Invalid acquisition method in remote data; the local acquisition settings will be "
                           "retained.");
        },
        [](const Method& from, JsonValue& to) { to = WriteMethod(from.get()); });
    dialect.Convert<Gate>(
        [](const JsonValue& from, Gate& to) {
            to = Try([&] { return ReadGate(from); });
            // Throwing keeps a null out of the list of gates.
            if (!to) throw JsonError("Unsupported or incomplete acquisition gate.");
        },
        [](const Gate& from, JsonValue& to) { to = WriteGate(from.get()); });
    return dialect;
}

} // namespace KV
