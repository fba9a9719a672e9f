/*
 * Keeps the saved progress of the vehicles and answers questions about it with the figures of the
 * catalogue. Stars and steps are clamped by GetVehicleProgress, and loadouts pass through Resolve,
 * which needs that progress and the ownership of projectiles. Equip and Unequip write the resolved
 * loadout back before they change it. Changes made by the player end in Notify, and UpdateCurrent
 * listens to Changed to work out the vehicle in use. After Load the raw values stand as they were
 * saved until Reconcile carries them over to the current figures.
 */
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

#include "engine/core/Log.h"

#include <fmt/format.h>

namespace KV
{

constexpr int MaxStars = VehicleProgressionSettings::MaxStars;

// Members are built in the order of their declaration, so selectedVehicleId must stay ahead of
// current, whose first value reads it. Subscribing here lets later listeners find Current already
// up to date.
PlayerVehicleDataManager::PlayerVehicleDataManager(MetaProgressionConfigProvider& settings,
                                                   PlayerProjectileDataManager& projectiles,
                                                   VehicleBuildCalculator& builds)
    : settings(settings), projectiles(projectiles), builds(builds), selectedVehicleId(settings.StarterVehicle().Id()),
      current(PlayerVehicleData{selectedVehicleId, settings.GetVehicleAsset(selectedVehicleId)}),
      updating(Changed.Subscribe([this] { UpdateCurrent(); }))
{}

bool PlayerVehicleDataManager::IsOwned(std::string_view id) const
{
    const Progress* vehicle = vehicles.Find(id);
    return vehicle && vehicle->Owned;
}

bool PlayerVehicleDataManager::IsNew(std::string_view id) const
{
    const Progress* vehicle = vehicles.Find(id);
    return vehicle && vehicle->Owned && vehicle->IsNew;
}

// Reads the saved progress within the limits of the catalogue and writes nothing back. A saved
// step 7 in a group of 3 steps is reported as step 2. This needs a group to have at least one
// step, which the settings' GetFault demands.
VehicleProgress PlayerVehicleDataManager::GetVehicleProgress(std::string_view id) const
{
    const VehicleProgressionSettings& figures = *settings.GetVehicle(id);
    const Progress* vehicle = vehicles.Find(id);
    const int stars = vehicle ? std::clamp(vehicle->Stars, 0, MaxStars) : 0;
    // There is one group for each star still to be earned, so at the maximum there is none to
    // index.
    if (stars == MaxStars) return {MaxStars};
    const int steps = static_cast<int>(figures.UpgradeGroups[stars].Steps.size());
    return {stars, vehicle ? std::clamp(vehicle->Step, 0, steps - 1) : 0, steps};
}

// The pointer leads into the settings, not to a copy; VehicleUpgradeService compares it before and
// after a purchase.
const VehicleUpgradeStep* PlayerVehicleDataManager::GetNextUpgrade(std::string_view id) const
{
    const VehicleProgress progress = GetVehicleProgress(id);
    return progress.IsMax() ? nullptr : &settings.GetVehicle(id)->UpgradeGroups[progress.Stars].Steps[progress.Step];
}

PlayerVehicleStats PlayerVehicleDataManager::GetStats(std::string_view id) const
{
    const VehicleProgress progress = GetVehicleProgress(id);
    return builds.CalculateStats(id, progress.Stars, progress.Step);
}

bool PlayerVehicleDataManager::IsSlotUnlocked(std::string_view id, int slot) const
{
    const auto& slots = settings.GetVehicle(id)->ProjectileSlots;
    return slot >= 0 && slot < std::ssize(slots) && HasStars(slots[slot], GetVehicleProgress(id));
}

PlayerVehicleDataManager::Slots PlayerVehicleDataManager::GetResolvedSlots(std::string_view id) const
{
    const Progress* vehicle = vehicles.Find(id);
    return Resolve(id, vehicle ? *vehicle : Progress());
}

// Goes through the slots in ascending order and keeps a saved projectile if the slot is open, the
// player owns it and no lower slot holds it already. If nothing is left on an owned vehicle, the
// first owned projectile found is put on board.
PlayerVehicleDataManager::Slots PlayerVehicleDataManager::Resolve(std::string_view id, const Progress& vehicle) const
{
    Slots resolved;
    const auto& slots = settings.GetVehicle(id)->ProjectileSlots;
    // Read from the stored entry, not from the vehicle passed in. The two agree because AsGranted
    // leaves stars and step alone.
    const VehicleProgress progress = GetVehicleProgress(id);
    const auto isTaken = [&](const std::string& projectile) {
        return std::ranges::any_of(resolved, [&](const auto& kept) { return kept.second == projectile; });
    };
    for (int slot = 0; slot < std::ssize(slots); slot++)
    {
        const std::string* saved = HasStars(slots[slot], progress) ? vehicle.Loadout.Find(slot) : nullptr;
        if (saved && projectiles.IsOwned(*saved) && !isTaken(*saved)) resolved.Add(slot, *saved);
    }
    // Ownership is taken from the vehicle passed in, so AsGranted gets the fallback before its
    // result is stored.
    if (!resolved.IsEmpty() || !vehicle.Owned) return resolved;

    const auto owned = std::ranges::find_if(projectiles.Data(), [](const auto& one) { return one->IsOwned().Value(); });
    if (owned == projectiles.Data().end()) return resolved;
    // Counting down leaves the lowest open slot without a saved entry, so an entry that can't be
    // used now keeps its place. With slots 0 and 1 open and a lost projectile saved in 0, slot 1
    // is taken. If the open slots all have entries, the second loop takes the lowest.
    int free = -1;
    for (int slot = static_cast<int>(slots.size()) - 1; slot >= 0; slot--)
        if (HasStars(slots[slot], progress) && !vehicle.Loadout.Contains(slot)) free = slot;
    for (int slot = 0; slot < std::ssize(slots) && free < 0; slot++)
        if (HasStars(slots[slot], progress)) free = slot;
    // A slot has been found by now, since the settings' GetFault demands one that needs no stars.
    resolved.Add(free, (*owned)->Id());
    return resolved;
}

std::string PlayerVehicleDataManager::GetEquippedProjectileId(std::string_view id, int slot) const
{
    const Slots resolved = GetResolvedSlots(id);
    const std::string* projectile = resolved.Find(slot);
    return projectile ? *projectile : "";
}

std::vector<std::string> PlayerVehicleDataManager::GetLoadout() const
{
    std::vector<std::string> loadout;
    for (const auto& [slot, projectile] : GetResolvedSlots(current.Value().Id))
        loadout.push_back(projectile);
    return loadout;
}

// A vehicle not yet owned is worked out from AsGranted, which stores nothing, so looking at it
// doesn't change the player's progress.
VehicleBuildPointer PlayerVehicleDataManager::GetBuild(std::string_view id) const
{
    const VehicleProgress progress = GetVehicleProgress(id);
    std::vector<VehicleBuildProjectile> loadout;
    for (const auto& [slot, projectile] : IsOwned(id) ? GetResolvedSlots(id) : Resolve(id, AsGranted(id)))
        loadout.push_back({slot, projectile, projectiles.Get(projectile).UpgradeStep().Value()});
    VehicleBuildPointer build = builds.TryCalculate(id, progress.Stars, progress.Step, loadout);
    if (!build) Log::Error(fmt::format("Unable to resolve tank build: {}.", id));
    return build;
}

bool PlayerVehicleDataManager::GrantOwnership(std::string_view id)
{
    // Called for its error alone: an unknown id must fail before an entry is made.
    settings.GetVehicle(id);
    if (IsOwned(id)) return false;
    const NotificationDeferral deferral = projectiles.DeferNotifications();
    vehicles[std::string(id)] = AsGranted(id);
    ClearEquippedProjectilesNewState(id);
    Notify();
    return true;
}

bool PlayerVehicleDataManager::Select(std::string_view id)
{
    // Vehicles of other versions may be owned too, hence the look into the catalogue. Choosing the
    // selected vehicle again counts as a change only while it is still new.
    if (!settings.HasVehicle(id) || !IsOwned(id) || (selectedVehicleId == id && !IsNew(id))) return false;
    selectedVehicleId = id;
    vehicles.At(id).IsNew = false;
    Notify();
    return true;
}

bool PlayerVehicleDataManager::MarkSeen(std::string_view id)
{
    if (!IsNew(id)) return false;
    vehicles.At(id).IsNew = false;
    Notify();
    return true;
}

// With A in slot 0 and B in slot 1, equipping B in slot 0 clears slot 1 and overwrites A, which
// leaves only B on board. Equipping a projectile where it already lies is refused as no change.
bool PlayerVehicleDataManager::Equip(std::string_view id, int slot, std::string_view projectileId)
{
    if (!IsOwned(id) || !IsSlotUnlocked(id, slot) || !projectiles.IsOwned(projectileId)) return false;
    const Slots resolved = GetResolvedSlots(id);
    const auto present = std::ranges::find_if(resolved, [&](const auto& one) { return one.second == projectileId; });
    if (present != resolved.end() && present->first == slot) return false;

    Slots& loadout = vehicles.At(id).Loadout;
    // The fallback projectile of Resolve may not be in the saved loadout. Without this step it
    // would vanish as soon as another slot was filled.
    Keep(resolved, loadout);
    if (present != resolved.end()) loadout.Remove(present->first);
    loadout[slot] = projectileId;
    projectiles.MarkSeen(projectileId);
    Notify();
    return true;
}

bool PlayerVehicleDataManager::Unequip(std::string_view id, int slot)
{
    if (!IsOwned(id) || !IsSlotUnlocked(id, slot)) return false;
    const Slots resolved = GetResolvedSlots(id);
    // Counted on the resolved loadout. Taking the last one away would achieve nothing, as Resolve
    // would put a projectile back.
    if (resolved.Count() <= 1 || !resolved.Contains(slot)) return false;
    Slots& loadout = vehicles.At(id).Loadout;
    Keep(resolved, loadout);
    loadout.Remove(slot);
    Notify();
    return true;
}

void PlayerVehicleDataManager::ApplyUpgrade(std::string_view id)
{
    const VehicleProgressionSettings& figures = *settings.GetVehicle(id);
    Progress& vehicle = vehicles[std::string(id)];
    // The step is raised within the condition, and the check for stars comes first so that no
    // group past the last is read. In a group of 3 steps, step 2 becomes step 0 of the next star.
    if (vehicle.Stars < MaxStars && ++vehicle.Step >= std::ssize(figures.UpgradeGroups[vehicle.Stars].Steps))
    {
        vehicle.Stars++;
        vehicle.Step = 0;
    }
    // A new star can open a slot whose saved projectile only now comes on board.
    ClearEquippedProjectilesNewState(id);
    Notify();
}

void PlayerVehicleDataManager::Reconcile()
{
    for (auto& [id, vehicle] : vehicles)
    {
        vehicle.Stars = std::clamp(vehicle.Stars, 0, MaxStars);
        vehicle.Step = std::max(vehicle.Step, 0);
        if (!settings.HasVehicle(id)) continue;
        const auto& groups = settings.GetVehicle(id)->UpgradeGroups;
        // Steps beyond the end of a group carry over into the next. With groups of 3 and 4 steps,
        // star 0 with step 5 becomes star 1 with step 2. What is left over at the last star is
        // dropped.
        for (; vehicle.Stars < MaxStars && vehicle.Step >= std::ssize(groups[vehicle.Stars].Steps); vehicle.Stars++)
            vehicle.Step -= static_cast<int>(groups[vehicle.Stars].Steps.size());
        if (vehicle.Stars == MaxStars) vehicle.Step = 0;
    }
    // Comes after the stars are settled, because they decide which slots are open.
    if (const std::string& starter = settings.StarterVehicle().Id();
        !IsOwned(starter) || GetResolvedSlots(starter).IsEmpty())
        GrantStarter();
    ClearEquippedProjectilesNewState();
    // Called directly, since this method doesn't call Notify itself.
    UpdateCurrent();
}

// Works in two passes per vehicle. Projectiles no longer owned are dropped even for vehicles
// outside the catalogue; the others then get their resolved loadout saved, which also drops
// entries in locked slots and repeated ones.
void PlayerVehicleDataManager::ReconcileLoadouts()
{
    bool hasChanged = false;
    for (auto& [id, vehicle] : vehicles)
    {
        Slots usable;
        for (const auto& [slot, projectile] : vehicle.Loadout)
            if (projectiles.IsOwned(projectile)) usable.Add(slot, projectile);
        const bool hasLost = usable.Count() != vehicle.Loadout.Count();
        // Must be stored before resolving, which reads this same entry. It also frees the slot for
        // the fallback.
        if (hasLost) vehicle.Loadout = std::move(usable);
        hasChanged |= hasLost;
        if (!settings.HasVehicle(id)) continue;
        Slots resolved = GetResolvedSlots(id);
        const bool isSame =
            resolved.Count() == vehicle.Loadout.Count() && std::ranges::all_of(resolved, [&](const auto& one) {
                const std::string* saved = vehicle.Loadout.Find(one.first);
                return saved && *saved == one.second;
            });
        if (isSame) continue;
        vehicle.Loadout = std::move(resolved);
        hasChanged = true;
    }
    if (hasChanged) Notify();
}

void PlayerVehicleDataManager::ResetProgress()
{
    vehicles = {};
    selectedVehicleId = settings.StarterVehicle().Id();
    GrantStarter();
    Notify();
}

void PlayerVehicleDataManager::ClearEquippedProjectilesNewState(std::string_view id)
{
    for (const auto& [slot, projectile] : GetResolvedSlots(id))
        projectiles.MarkSeen(projectile);
}

void PlayerVehicleDataManager::ClearEquippedProjectilesNewState()
{
    const NotificationDeferral deferral = projectiles.DeferNotifications();
    for (const auto& vehicle : settings.Vehicles())
        if (IsOwned(vehicle->Id())) ClearEquippedProjectilesNewState(vehicle->Id());
}

// Takes the values as they are saved. Save writes true as the first field, so the starter is
// granted here only for data that is not yet marked as initialized.
void PlayerVehicleDataManager::Load(const SaveData& data)
{
    const PlayerVehiclesSaveData& saved = data.PlayerVehicles;
    vehicles = saved.Vehicles;
    selectedVehicleId = saved.SelectedVehicleId.empty() ? settings.StarterVehicle().Id() : saved.SelectedVehicleId;
    if (!saved.Initialized) GrantStarter();
    Notify();
}

void PlayerVehicleDataManager::Save(SaveData& data)
{
    data.PlayerVehicles = {true, selectedVehicleId, vehicles};
}

// Doesn't notify about the vehicle, which is left to the caller. A projectile is marked as seen
// only if it is granted here; one already owned keeps its state.
void PlayerVehicleDataManager::GrantStarter()
{
    const PlayerVehicleConfig& starter = settings.StarterVehicle();
    Progress& vehicle = vehicles[starter.Id()];
    vehicle.Owned = true;
    for (int slot = 0; slot < std::ssize(starter.ProjectileSlots); slot++)
    {
        const auto& [requiredStars, projectile] = starter.ProjectileSlots[slot];
        if (requiredStars > 0 || !projectile) continue;
        vehicle.Loadout.Add(slot, projectile->Id());
        if (projectiles.GrantOwnership(projectile->Id())) projectiles.MarkSeen(projectile->Id());
    }
}

// Starts from the present entry, so stars and loadout that exist before ownership survive. Default
// projectiles go on board only if the player owns them, as none are granted here.
PlayerVehicleDataManager::Progress PlayerVehicleDataManager::AsGranted(std::string_view id) const
{
    const Progress* present = vehicles.Find(id);
    Progress vehicle = present ? *present : Progress();
    vehicle.Owned = vehicle.IsNew = true;
    const auto& slots = settings.GetVehicle(id)->ProjectileSlots;
    for (int slot = 0; slot < std::ssize(slots); slot++)
        if (slots[slot].RequiredStars == 0 && slots[slot].DefaultProjectile &&
            projectiles.IsOwned(slots[slot].DefaultProjectile->Id()))
            vehicle.Loadout.Add(slot, slots[slot].DefaultProjectile->Id());
    // Ownership has to be set by now, or Resolve would leave out its fallback projectile.
    Keep(Resolve(id, vehicle), vehicle.Loadout);
    return vehicle;
}

void PlayerVehicleDataManager::Keep(const Slots& resolved, Slots& loadout)
{
    for (const auto& [slot, projectile] : resolved)
        loadout.Add(slot, projectile);
}

// An unusable selection is replaced by the starter in current only. The selected id stays as it is
// and takes effect again once that vehicle can be used.
void PlayerVehicleDataManager::UpdateCurrent()
{
    const bool isUsable = settings.HasVehicle(selectedVehicleId) && IsOwned(selectedVehicleId);
    const std::string& id = isUsable ? selectedVehicleId : settings.StarterVehicle().Id();
    current.Set({id, settings.GetVehicleAsset(id)});
}

} // namespace KV
