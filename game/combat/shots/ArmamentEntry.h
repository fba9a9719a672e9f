#pragma once

#include "game/common/UsingEngine.h"

#include <memory>

namespace KV
{

class ProjectileConfig;

/// One kind of projectile that a vehicle carries. It never changes. What was selected is known by its identity: a new
/// setup brings new entries.
struct ArmamentEntry
{
    std::shared_ptr<ProjectileConfig> Config;
    double ActionDamage = 0; // of one whole shot, before its modifiers
    int UpgradeStep = 0;     // 0 for opponents

    bool operator==(const ArmamentEntry&) const = default;
};

using ArmamentEntryPointer = std::shared_ptr<const ArmamentEntry>;

} // namespace KV
