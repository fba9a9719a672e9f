/*
 * Keeps the entries on board and the selected one. ApplySetup compares setups by value but stores
 * fresh copies, while Select looks for the very same pointer, so entries from an earlier setup
 * can't be selected any more.
 */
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

bool ArmamentSetup::operator==(const ArmamentSetup& other) const
{
    return std::ranges::equal(entries, other.entries, [](const auto& a, const auto& b) { return *a == *b; });
}

void Armament::Select(const ArmamentEntryPointer& entry)
{
    if (!entry || SelectionLock.IsHeld().Value()) return;
    if (std::ranges::find(projectiles, entry) != projectiles.end()) selected.Set(entry);
}

bool Armament::ApplySetup(const ArmamentSetup& setup)
{
    if (ArmamentSetup(projectiles) == setup) return false;
    const ArmamentEntryPointer last = selected.Value();
    projectiles.clear();
    ArmamentEntryPointer next;
    for (const ArmamentEntryPointer& entry : setup.Entries())
    {
        projectiles.push_back(std::make_shared<const ArmamentEntry>(*entry));
        // The first entry is the fallback, and one with the last selected config's id replaces it,
        // even if its strength differs. An empty setup leaves null.
        if (!next || (last && entry->Config->Id() == last->Config->Id())) next = projectiles.back();
    }
    // Set silently first, so that listeners of SetupChanged already read the new selection; those
    // of the selection hear of it afterwards.
    selected.SetSilently(next);
    SetupChanged.Raise();
    selected.Notify();
    return true;
}

} // namespace KV
