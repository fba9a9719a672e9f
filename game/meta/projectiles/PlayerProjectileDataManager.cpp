/*
 * Owns the player's projectiles, one for each configured kind, and changes, loads and saves them.
 * A change is first stored silently in the projectile; Notify follows, and the handler on Changed
 * has the projectiles announce what is pending. Saved entries of kinds that aren't configured are
 * kept aside and written back, so their progress survives a load and a save.
 */
#include "game/meta/projectiles/PlayerProjectileDataManager.h"

#include "engine/core/Math.h"

namespace KV
{

PlayerProjectileDataManager::PlayerProjectileDataManager(MetaProgressionConfigProvider& settings)
    : settings(settings), publishing(Changed.Subscribe([this] { Publish(); }))
{
    for (const auto& config : settings.Projectiles())
        data.push_back(std::make_unique<PlayerProjectileData>(config, settings.GetProjectile(config->Id())));
}

// Throws for an unknown id, and so do GrantOwnership and ApplyUpgrade, which use it. Reveal and
// MarkSeen go through TryGet and return false instead.
PlayerProjectileData& PlayerProjectileDataManager::Get(std::string_view id) const
{
    PlayerProjectileData* found = TryGet(id);
    if (!found) ThrowKeyNotFound();
    return *found;
}

PlayerProjectileData* PlayerProjectileDataManager::TryGet(std::string_view id) const
{
    // With the return type spelled out, the lambda gives a view of the id; without it, each
    // comparison would copy the string.
    const auto found = std::ranges::find(data, id, [](const auto& one) -> std::string_view { return one->Id(); });
    return found == data.end() ? nullptr : found->get();
}

bool PlayerProjectileDataManager::IsOwned(std::string_view id) const
{
    const PlayerProjectileData* found = TryGet(id);
    return found && found->IsOwned().Value();
}

bool PlayerProjectileDataManager::GrantOwnership(std::string_view id)
{
    PlayerProjectileData& projectile = Get(id);
    if (projectile.IsOwned().Value()) return false;
    projectile.GrantOwnership();
    Notify();
    return true;
}

bool PlayerProjectileDataManager::Reveal(std::string_view id)
{
    PlayerProjectileData* projectile = TryGet(id);
    if (!projectile || !projectile->Reveal()) return false;
    Notify();
    return true;
}

bool PlayerProjectileDataManager::MarkSeen(std::string_view id)
{
    PlayerProjectileData* projectile = TryGet(id);
    if (!projectile || !projectile->IsNew().Value()) return false;
    projectile->SetState(projectile->IsOwned().Value(), false, projectile->UpgradeStep().Value());
    Notify();
    return true;
}

void PlayerProjectileDataManager::ApplyUpgrade(std::string_view id)
{
    PlayerProjectileData& projectile = Get(id);
    // Neither ownership, price nor the last step is checked here, so the caller has to do that
    // first.
    projectile.SetState(projectile.IsOwned().Value(), projectile.IsNew().Value(),
                        CheckedAdd(projectile.UpgradeStep().Value(), 1));
    Notify();
}

void PlayerProjectileDataManager::Reconcile()
{
    bool hasChanged = false;
    // The operator doesn't short-circuit, so every projectile takes its new settings, even after
    // an earlier one has changed. One notification then serves them all.
    for (const auto& projectile : data)
        hasChanged |= projectile->Reconcile(settings.GetProjectile(projectile->Id()));
    if (hasChanged) Notify();
}

void PlayerProjectileDataManager::ResetProgress()
{
    // Starts over as a new player: the starter projectiles are owned again, and the entries kept
    // aside are dropped.
    Load({}, true);
}

void PlayerProjectileDataManager::Load(const SaveData& saved)
{
    Load(saved.PlayerProjectiles.Projectiles, !saved.PlayerProjectiles.Initialized);
}

void PlayerProjectileDataManager::Load(Progress saved, bool isNewPlayer)
{
    // Done before the loop, so the starter projectiles load like saved ones. Only slots that need
    // no stars and have a default projectile give one.
    if (isNewPlayer)
        for (const PlayerVehicleProjectileSlot& slot : settings.StarterVehicle().ProjectileSlots)
            if (slot.RequiredStars == 0 && slot.DefaultProjectile) saved[slot.DefaultProjectile->Id()].Owned = true;

    for (const auto& projectile : data)
    {
        // Has to come before Load, which cuts the step to the present settings: with 3 upgrades
        // before and 5 now, a saved step 5 would otherwise become 3.
        projectile->Reconcile(settings.GetProjectile(projectile->Id()));
        const ProjectileProgressSaveData* progress = saved.Find(projectile->Id());
        // Without an entry the projectile falls back to default progress, rather than keeping what
        // it had before this load.
        projectile->Load(progress ? *progress : ProjectileProgressSaveData());
        // Only now, because progress points into saved. What is left after the loop belongs to no
        // configured kind.
        saved.Remove(projectile->Id());
    }
    unknownProjectiles = std::move(saved);
    Notify();
}

void PlayerProjectileDataManager::Save(SaveData& saved)
{
    // The entries kept aside go in first, then each configured projectile writes its own.
    saved.PlayerProjectiles = {true, unknownProjectiles};
    for (const auto& projectile : data)
        saved.PlayerProjectiles.Projectiles[projectile->Id()] = projectile->Save();
}

void PlayerProjectileDataManager::Publish()
{
    for (const auto& projectile : data)
        projectile->PublishChanges();
}

} // namespace KV
