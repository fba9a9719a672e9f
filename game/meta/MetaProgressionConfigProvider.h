#pragma once

#include "engine/core/OrderedMap.h"
#include "game/meta/progress/PlayerProgressionConfig.h"
#include "game/meta/vehicles/PlayerVehiclesConfig.h"

namespace KV
{

using VehicleSettings = std::shared_ptr<const VehicleProgressionSettings>;
using ProjectileSettings = std::shared_ptr<const ProjectileProgressionSettings>;

/// The figures by which the player progresses. Everybody asks here and never the authored catalogues, because the
/// publisher's documents may change figures, prices and ways of acquisition: new settings replace the old ones, which
/// stay as they are for whoever still holds them. What there is, and its steps, slots and ranks, never changes. A
/// broken catalogue stops the start with the sentence that the asset check has for it.
///
/// An id that isn't in the catalogue is a KeyNotFoundError, where nothing else is said.
class MetaProgressionConfigProvider : public Living
{
public:
    MetaProgressionConfigProvider(std::shared_ptr<PlayerVehiclesConfig> vehicles,
                                  std::shared_ptr<PlayerAmmoConfig> ammo,
                                  std::shared_ptr<PlayerProgressionConfig> progression);

    const PlayerProgressionSettings& Player() const { return player; }

    /// In authored order.
    const PlayerVehiclesConfig::List& Vehicles() const { return vehiclesConfig->Configs; }

    const PlayerAmmoConfig::List& Projectiles() const { return ammoConfig->Configs; }

    const PlayerVehicleConfig& StarterVehicle() const { return *vehiclesConfig->StarterVehicle; }

    bool HasVehicle(std::string_view id) const { return vehicles.Contains(id); }

    bool HasProjectile(std::string_view id) const { return projectiles.Contains(id); }

    const VehicleSettings& GetVehicle(std::string_view id) const { return vehicles.At(id).Settings; }

    const ProjectileSettings& GetProjectile(std::string_view id) const { return projectiles.At(id).Settings; }

    /// As they fight.
    const std::shared_ptr<VehicleConfig>& GetVehicleAsset(std::string_view id) const
    {
        return vehicles.At(id).Config->SharedConfig;
    }

    const std::shared_ptr<ProjectileConfig>& GetProjectileAsset(std::string_view id) const
    {
        return projectiles.At(id).Config->SharedConfig;
    }

    /// Counts what was applied: whoever has made something of the settings sees by it whether that is old.
    int Revision() const { return revision; }

    /// From the publisher, in whole records. What the game can't be played with is an ArgumentError, and a way of
    /// acquisition that can't work is logged; then nothing of the document counts.
    void ApplyPlayer(PlayerProgressionSettings settings);
    void ApplyVehicles(const OrderedMap<std::string, VehicleProgressionSettings>& settings);
    void ApplyProjectiles(const OrderedMap<std::string, ProjectileProgressionSettings>& settings);

private:
    template <class Authored, class Figures>
    struct Entry
    {
        std::shared_ptr<Authored> Config;
        std::shared_ptr<const Figures> Settings;
    };

    template <class Authored, class Figures>
    using Catalog = OrderedMap<std::string, Entry<Authored, Figures>>;

    std::shared_ptr<PlayerVehiclesConfig> vehiclesConfig;
    std::shared_ptr<PlayerAmmoConfig> ammoConfig;
    Catalog<PlayerVehicleConfig, VehicleProgressionSettings> vehicles;
    Catalog<PlayerProjectileConfig, ProjectileProgressionSettings> projectiles;
    PlayerProgressionSettings player;
    int revision = 0;
};

} // namespace KV
