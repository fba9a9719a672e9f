#pragma once

#include "game/common/UsingEngine.h"

#include <functional>
#include <string>
#include <string_view>

namespace KV
{

/// Names a piece of content that can be acquired: a vehicle or a projectile.
struct ContentKey
{
    static constexpr std::string_view Vehicles = "vehicles", Projectiles = "projectiles";

    static ContentKey Vehicle(std::string id) { return {std::string(Vehicles), std::move(id)}; }

    static ContentKey Projectile(std::string id) { return {std::string(Projectiles), std::move(id)}; }

    std::string CatalogId;
    std::string Id;

    /// "vehicles:Scout"
    std::string ToString() const { return CatalogId + ":" + Id; }

    bool operator==(const ContentKey&) const = default;
};

} // namespace KV

template <>
struct std::hash<KV::ContentKey>
{
    std::size_t operator()(const KV::ContentKey& key) const
    {
        return std::hash<std::string>()(key.CatalogId) * 397 ^ std::hash<std::string>()(key.Id);
    }
};
