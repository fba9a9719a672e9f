#include "game/combat/shots/Armament.h"

#include "game/combat/projectiles/ProjectileConfig.h"

#include <algorithm>

namespace KV
{

std::vector<std::shared_ptr<ProjectileConfig>> ArmamentSetup::Projectiles() const
{
    std::vector<std::shared_ptr<ProjectileConfig>> configs;
    for (const ArmamentEntryPointer& entry : entries)
        configs.push_back(entry->Config);
    return configs;
}

void Armament::Select(const ArmamentEntryPointer& entry)
{
    if (!entry || SelectionLock.IsHeld().Value()) return;
    if (std::ranges::find(projectiles, entry) != projectiles.end()) selected.Set(entry);
}

bool Armament::ApplySetup(const ArmamentSetup& setup)
{
    if (MatchesSetup(setup)) return false;
    const ArmamentEntryPointer last = selected.Value();
    projectiles.clear();
    ArmamentEntryPointer next;
    for (const ArmamentEntryPointer& entry : setup.Entries())
    {
        projectiles.push_back(std::make_shared<const ArmamentEntry>(*entry));
        if (!next || (last && entry->Config->Id() == last->Config->Id())) next = projectiles.back();
    }
    selected.SetSilently(next);
    SetupChanged.Raise();
    selected.Notify();
    return true;
}

bool Armament::MatchesSetup(const ArmamentSetup& setup) const
{
    return std::ranges::equal(projectiles, setup.Entries(), [](const auto& a, const auto& b) {
        return a->Config == b->Config && a->ActionDamage == b->ActionDamage && a->UpgradeStep == b->UpgradeStep;
    });
}

} // namespace KV
