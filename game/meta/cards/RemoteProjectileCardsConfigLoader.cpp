/*
 * Lays remote card settings over the local ones as one unit: the merged result is checked, then
 * either the rules are rebuilt from it or the local copy is put back.
 */
#include "game/meta/cards/RemoteProjectileCardsConfigLoader.h"

#include "engine/core/Log.h"

#include <fmt/format.h>

namespace KV
{

void RemoteProjectileCardsConfigLoader::LoadRemoteData(const RemoteProjectileCardsConfigData& data)
{
    // A full copy, taken before the base call changes config, because both the length comparison
    // and the way back need the old values.
    const ProjectileCardsSettings local = config;
    RemoteFieldsLoader::LoadRemoteData(data);
    // The steps are those of the projectiles, by which their progress is counted.
    const bool hasSameSteps = config.RequiredLevelByStep.size() == local.RequiredLevelByStep.size() &&
                              config.CardsByStep.size() == local.CardsByStep.size();
    const std::string error = hasSameSteps ? config.GetError() : "Step tables must keep their local length.";
    if (error.empty()) return rules.Rebuild();
    config = local;
    Log::Error(fmt::format("ProjectileCards remote config: {} Local settings are retained.", error));
}

} // namespace KV
