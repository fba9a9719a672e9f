/*
 * Turns the publisher's documents into settings, and the settings in force into documents of the
 * same shape. For vehicles and projectiles, TryLayOver checks the entries one by one and collects
 * changed copies, and only a complete result is handed to the settings provider. The player's
 * document has no entries and goes to the provider directly. GetDefaultConfig works the other way
 * and fills in every field from what is in force.
 */
#include "game/meta/remote/RemoteMetaConfigLoaders.h"

#include "engine/core/Log.h"
#include "game/meta/acquisition/MetaAcquisition.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

/// The settings that a document's entries make of those in force. `find` gives these, or null for an unknown id, and
/// `lay` puts an entry over them. Nothing, and an error in the log, when one of the entries can't be used.
template <class Settings, class Entry, class Find, class Lay>
std::optional<OrderedMap<std::string, Settings>> TryLayOver(std::string_view document, std::string_view catalog,
                                                            const std::optional<std::vector<Entry>>& entries, Find find,
                                                            Lay lay)
{
    const auto refuse = [&](std::string_view fault) {
        Log::Error(fmt::format("{} {}. Local settings are retained.", document, fault));
        return std::nullopt;
    };
    // A missing list is refused, but an empty one passes and gives an empty map.
    if (!entries) return refuse("requires Entries");
    OrderedMap<std::string, Settings> changed;
    for (const Entry& entry : *entries)
    {
        const std::shared_ptr<const Settings> present = find(entry.Id);
        // `changed` also serves as the record of ids already met, so a second entry for one id
        // refuses the document even if both say the same.
        if (!present || changed.Contains(entry.Id)) return refuse("refers to unknown or duplicate player content");
        // Only an entry that brings its own acquisition is checked. The method is tested against
        // this very catalogue and id.
        if (entry.Acquisition && (!IsValidAcquisition(*entry.Acquisition) ||
                                  !GrantsOwnership({std::string(catalog), entry.Id}, entry.Acquisition->Method.get())))
            return refuse("contains invalid acquisition settings");
        // The entry is laid over a copy, so a fault in a later entry leaves the settings in force
        // as they were. The result holds only the ids that the document lists.
        Settings settings = *present;
        lay(settings, entry);
        changed.Add(entry.Id, std::move(settings));
    }
    return changed;
}

} // namespace

PlayerProgressionRemoteData RemotePlayerProgressionConfigLoader::GetDefaultConfig() const
{
    const PlayerProgressionSettings& player = settings.Player();
    return {player.MaxLevel, player.ExperiencePerLevel, player.LevelRewards};
}

// Without LevelRewards the present rewards stay, but a list that is there and empty does replace
// them. The two figures are passed on as they came: 30 levels of 500 experience without rewards
// becomes {30, 500, present rewards}.
void RemotePlayerProgressionConfigLoader::LoadRemoteData(const PlayerProgressionRemoteData& data)
{
    settings.ApplyPlayer(
        {data.MaxLevel, data.ExperiencePerLevel, data.LevelRewards.value_or(settings.Player().LevelRewards)});
}

VehicleMetaRemoteData RemoteVehicleMetaConfigLoader::GetDefaultConfig() const
{
    VehicleMetaRemoteData data;
    // The optional must hold a list before push_back can reach it. It also means that an empty
    // catalogue still yields Entries, which TryLayOver insists on.
    data.Entries.emplace();
    for (const auto& config : settings.Vehicles())
    {
        const VehicleProgressionSettings& vehicle = *settings.GetVehicle(config->Id());
        // The values are matched by position to the members of VehicleMetaRemoteEntry. Health,
        // damage and fuel are all ints, so a swap would compile.
        data.Entries->push_back({config->Id(), vehicle.BaseHealth, vehicle.BaseDamage, vehicle.BaseFuel,
                                 vehicle.UpgradeGroups, vehicle.Acquisition});
    }
    return data;
}

// HasVehicle is asked first, so an unknown id becomes the null that TryLayOver refuses.
void RemoteVehicleMetaConfigLoader::LoadRemoteData(const VehicleMetaRemoteData& data)
{
    const auto changed = TryLayOver<VehicleProgressionSettings>(
        "VehicleMeta", ContentKey::Vehicles, data.Entries,
        [&](const std::string& id) { return settings.HasVehicle(id) ? settings.GetVehicle(id) : nullptr; },
        [](VehicleProgressionSettings& vehicle, const VehicleMetaRemoteEntry& entry) {
            Override(vehicle.BaseHealth, entry.BaseHealth);
            Override(vehicle.BaseDamage, entry.BaseDamage);
            Override(vehicle.BaseFuel, entry.BaseFuel);
            Override(vehicle.UpgradeGroups, entry.UpgradeGroups);
            Override(vehicle.Acquisition, entry.Acquisition);
        });
    if (changed) settings.ApplyVehicles(*changed);
}

ProjectileMetaRemoteData RemoteProjectileMetaConfigLoader::GetDefaultConfig() const
{
    ProjectileMetaRemoteData data;
    data.Entries.emplace();
    for (const auto& config : settings.Projectiles())
    {
        const ProjectileProgressionSettings& projectile = *settings.GetProjectile(config->Id());
        data.Entries->push_back(
            {config->Id(), projectile.BaseDamage, projectile.UpgradeSteps, projectile.Acquisition, projectile.Rarity});
    }
    return data;
}

void RemoteProjectileMetaConfigLoader::LoadRemoteData(const ProjectileMetaRemoteData& data)
{
    // The entries pass the same checks as those for vehicles, only against the projectiles'
    // catalogue and settings.
    const auto changed = TryLayOver<ProjectileProgressionSettings>(
        "ProjectileMeta", ContentKey::Projectiles, data.Entries,
        [&](const std::string& id) { return settings.HasProjectile(id) ? settings.GetProjectile(id) : nullptr; },
        [](ProjectileProgressionSettings& projectile, const ProjectileMetaRemoteEntry& entry) {
            Override(projectile.BaseDamage, entry.BaseDamage);
            Override(projectile.UpgradeSteps, entry.UpgradeSteps);
            Override(projectile.Acquisition, entry.Acquisition);
            Override(projectile.Rarity, entry.Rarity);
        });
    if (changed) settings.ApplyProjectiles(*changed);
}

} // namespace KV
