/*
 * Puts developer actions for level, experience, ammo and tanks on a debug page. Each one opens a
 * SavedChange over the managers it concerns and then calls the managers or the granting system, so
 * that what it did is saved when the change goes out of scope. The two setters compare the
 * revision of the progression to avoid saving when nothing changed.
 */
#include "game/app/MetaProgressionDebugOptions.h"

#include "engine/core/Math.h"
#include "game/core/save/SavedChange.h"
#include "game/meta/acquisition/ContentAcquisitionService.h"
#include "game/meta/acquisition/OwnershipContents.h"
#include "game/meta/cards/ProjectileCardsDataManager.h"
#include "game/meta/chests/DailyChestsDataManager.h"

#include <cmath>

namespace KV
{

constexpr std::string_view SavingFailed = "A cheat was applied, but saving failed: {0}";

void MetaProgressionDebugOptions::AddOptions(DebugPage& page)
{
    // The page gets functions and not values, so it reads the present level whenever it asks.
    page.Value("Player", "PlayerLevel", [this] { return progression.Level(); }, [this](int level) { SetLevel(level); });
    page.Value(
        "Player", "Experience", [this] { return static_cast<double>(progression.Experience()); },
        [this](double experience) { SetExperience(experience); });
    page.Action("Ammo", "GrantAllAmmo", [this] { GrantAllAmmo(); });
    page.Action("Ammo", "ResetAmmo", [this] { ResetAmmo(); });
    page.Action("Tanks", "GrantAllTanks", [this] { GrantAllTanks(); });
    page.Action("Tanks", "ResetTanks", [this] { ResetTanks(); });
}

void MetaProgressionDebugOptions::SetLevel(int level)
{
    SavedChange change(persistence, SavingFailed, progression);
    // An equal revision afterwards means that SetLevel left everything as it was, and then the
    // save is skipped.
    const int revision = progression.Revision();
    progression.SetLevel(level);
    if (progression.Revision() == revision) change.LeaveUnsaved();
}

void MetaProgressionDebugOptions::SetExperience(double experience)
{
    // NaN has no integer to stand for it. Returning before the change is opened also means that
    // nothing is saved.
    if (std::isnan(experience)) return;
    SavedChange change(persistence, SavingFailed, progression);
    const int revision = progression.Revision();
    progression.SetExperience(ToInt32(experience));
    if (progression.Revision() == revision) change.LeaveUnsaved();
}

void MetaProgressionDebugOptions::GrantAllAmmo()
{
    // One change spans the loop, so the grants are saved together and not one by one.
    const SavedChange change(persistence, SavingFailed, projectiles, vehicles);
    for (const auto& projectile : settings.Projectiles())
        granting.Process(ProjectileOwnershipContent(projectile->Id()), "cheats");
}

void MetaProgressionDebugOptions::GrantAllTanks()
{
    const SavedChange change(persistence, SavingFailed, projectiles, vehicles);
    for (const auto& vehicle : settings.Vehicles())
        granting.Process(VehicleOwnershipContent(vehicle->Id()), "cheats");
}

void MetaProgressionDebugOptions::ResetAmmo()
{
    {
        // The inner block closes this change before GrantAutomaticContent runs, which so finds the
        // reset finished.
        const SavedChange change(persistence, SavingFailed, projectiles, vehicles, cards, chests);
        projectiles.ResetProgress();
        cards.ResetProgress();
        chests.ResetProgress();
        // Must follow the reset of the projectiles, because loadouts may still hold some that the
        // player no longer owns.
        vehicles.ReconcileLoadouts();
    }
    // Gives back what a player gets without earning it, which the reset has just taken away.
    acquisition.GrantAutomaticContent();
}

void MetaProgressionDebugOptions::ResetTanks()
{
    const SavedChange change(persistence, SavingFailed, projectiles, vehicles);
    vehicles.ResetProgress();
}

} // namespace KV
