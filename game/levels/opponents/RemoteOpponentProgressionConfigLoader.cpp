/*
 * Translates between the progression config and a document that names projectiles by id. Loading
 * resolves the ids first and hands the whole result to ApplyProgression, which checks it before it
 * changes the config.
 */
#include "game/levels/opponents/RemoteOpponentProgressionConfigLoader.h"

#include <fmt/format.h>

namespace KV
{

std::shared_ptr<PlayerProjectileConfig>
RemoteOpponentProgressionConfigLoader::FindProjectile(const std::string& id) const
{
    const auto found = std::ranges::find(catalog.Projectiles(), id, [](const auto& each) { return each->Id(); });
    if (found == catalog.Projectiles().end())
        throw InvalidOperationError(fmt::format("Unknown opponent projectile id '{}'.", id));
    return *found;
}

RemoteOpponentProgressionConfigData RemoteOpponentProgressionConfigLoader::GetDefaultConfig() const
{
    // The basic projectile and those of the schedule must be set, as their ids are read here.
    RemoteOpponentProgressionConfigData data{.Points = config.Points,
                                             .BasicProjectileId = config.BasicProjectile->Id()};
    data.ProjectileSchedule.emplace();
    for (const OpponentProjectileScheduleEntry& entry : config.ProjectileSchedule)
        data.ProjectileSchedule->push_back(
            {entry.Projectile->Id(), entry.StartStage, entry.InclusionWeight, entry.ShotWeight});
    return data;
}

void RemoteOpponentProgressionConfigLoader::LoadRemoteData(const RemoteOpponentProgressionConfigData& data)
{
    const auto basic = data.BasicProjectileId ? FindProjectile(*data.BasicProjectileId) : config.BasicProjectile;
    // A copy, so that an unknown id further down leaves the config's own schedule as it was.
    std::vector<OpponentProjectileScheduleEntry> schedule = config.ProjectileSchedule;
    if (data.ProjectileSchedule)
    {
        schedule.clear();
        for (const RemoteOpponentProjectileEntry& entry : *data.ProjectileSchedule)
            schedule.push_back(
                {FindProjectile(entry.ProjectileId), entry.StartStage, entry.InclusionWeight, entry.ShotWeight});
    }
    // Parts that the document leaves out keep their present values, but are checked together with
    // the new ones.
    config.ApplyProgression(data.Points.value_or(config.Points), basic, std::move(schedule));
}

} // namespace KV
