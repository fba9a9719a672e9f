/*
 * Works out a projectile's damage after its upgrades and checks its settings. The checks establish
 * what GetDamage relies on: no step lowers the damage, and the full sum fits an int.
 */
#include "game/meta/projectiles/PlayerAmmoConfig.h"

#include <algorithm>
#include <limits>

namespace KV
{

int ProjectileProgressionSettings::GetDamage(int step) const
{
    int damage = BaseDamage;
    // Steps out of range are clamped. With a base of 10 and upgrades of 2 and 3, step 1 gives 12,
    // and step 2 or more gives 15.
    for (int i = 0; i < std::clamp(step, 0, MaxStep()); i++)
        damage += UpgradeSteps[i].Damage;
    return damage;
}

std::string ProjectileProgressionSettings::GetFault() const
{
    if (BaseDamage < 1) return "Invalid projectile progression settings.";
    if (!Acquisition.Method || std::ranges::count(Acquisition.Gates, nullptr) > 0)
        return "Player content requires explicit acquisition settings.";
    // Added up in 64 bits, so the sum can exceed the int limit and still be compared with it.
    std::int64_t damage = BaseDamage;
    for (const ProjectileUpgradeStep& step : UpgradeSteps)
    {
        if (step.Damage < 0) return "Invalid projectile upgrade step.";
        if (!step.Cost.IsPositive()) return "An upgrade requires one valid resource and a positive price.";
        damage += step.Damage;
    }
    if (damage > std::numeric_limits<int>::max())
        return "Projectile upgrade damage exceeds the supported numeric range.";
    return "";
}

std::string PlayerProjectileConfig::GetFault() const
{
    if (!SharedConfig) return "Player projectiles require a shared projectile config.";
    return ProjectileProgressionSettings::GetFault();
}

} // namespace KV
