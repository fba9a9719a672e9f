#pragma once

#include "game/meta/projectiles/PlayerProjectileDataManager.h"
#include "game/meta/vehicles/VehicleBuildCalculator.h"

namespace KV
{

struct VehicleProgress
{
    int Stars = 0;
    int Step = 0;
    int StepsToNextStar = 0; // 0 at five stars

    bool IsMax() const { return Stars >= VehicleProgressionSettings::MaxStars; }

    bool operator==(const VehicleProgress&) const = default;
};

/// The vehicle that the player uses.
struct PlayerVehicleData
{
    std::string Id;
    std::shared_ptr<VehicleConfig> Config;

    bool operator==(const PlayerVehicleData&) const = default;
};

/// The player's vehicles: which he owns, how far each is improved, and what it carries. It saves nothing by itself: who
/// changes them does.
///
/// What stands in a loadout need not be usable: the projectile may have gone from the game, the slot may be locked. All
/// questions are about the resolved loadout, which has none of that, and holds a projectile wherever the player owns
/// one.
///
/// An id outside the catalogue is a KeyNotFoundError, but those that answer with a bool say false.
class PlayerVehicleDataManager : public Living, public ISavable, public MetaChangeNotifications
{
public:
    using Slots = OrderedMap<int, std::string>; // projectiles by slot, ascending

    PlayerVehicleDataManager(MetaProgressionConfigProvider& settings, PlayerProjectileDataManager& projectiles,
                             VehicleBuildCalculator& builds);

    /// The one in use: the selected one, or the starter where that can't be used.
    const ReadOnly<PlayerVehicleData>& Current() const { return current; }

    bool IsOwned(std::string_view id) const;
    bool IsNew(std::string_view id) const; // owned, and not yet looked at
    VehicleProgress GetVehicleProgress(std::string_view id) const;

    /// What the next upgrade costs and brings; null at the last one.
    const VehicleUpgradeStep* GetNextUpgrade(std::string_view id) const;

    PlayerVehicleStats GetStats(std::string_view id) const;
    bool IsSlotUnlocked(std::string_view id, int slot) const;
    Slots GetResolvedSlots(std::string_view id) const;

    /// The projectiles of the vehicle in use.
    std::vector<std::string> GetLoadout() const;

    /// Empty where there is none.
    std::string GetEquippedProjectileId(std::string_view id, int slot) const;

    /// As the vehicle goes into battle, or would once the player got it. Null, with an error in the log, when it can't
    /// be worked out.
    VehicleBuildPointer GetBuild(std::string_view id) const;

    /// False when the player has it already.
    bool GrantOwnership(std::string_view id);

    bool Select(std::string_view id);
    bool MarkSeen(std::string_view id);

    /// A projectile that lies in another slot moves here; what lay here leaves the vehicle.
    bool Equip(std::string_view id, int slot, std::string_view projectileId);

    /// The last one stays.
    bool Unequip(std::string_view id, int slot);

    /// Whether there is a next step, and who pays it, is asked before.
    void ApplyUpgrade(std::string_view id);

    /// Once the publisher's figures are known. Progress of an older catalogue becomes stars, and whoever lacks the
    /// starter vehicle, or any projectile that the game knows, gets what a new player has.
    void Reconcile();

    /// After projectiles were taken away.
    void ReconcileLoadouts();

    /// Back to what a new player has.
    void ResetProgress();

    /// What is on board needs no sign that it is new.
    void ClearEquippedProjectilesNewState(std::string_view id);
    void ClearEquippedProjectilesNewState();

    void Load(const SaveData& data) override;
    void Save(SaveData& data) override;

private:
    using Progress = VehicleProgressSaveData;

    bool HasStars(const PlayerVehicleProjectileSlot& slot, const VehicleProgress& progress) const
    {
        return progress.Stars >= slot.RequiredStars;
    }

    /// Owned, with the projectiles that belong to it.
    void GrantStarter();

    /// What becomes of a vehicle that the player gets: it carries what belongs to it, or else whatever he has.
    Progress AsGranted(std::string_view id) const;

    Slots Resolve(std::string_view id, const Progress& vehicle) const;

    /// What the vehicle really carries becomes what is saved, before something in it changes.
    static void Keep(const Slots& resolved, Slots& loadout);

    void UpdateCurrent();

    MetaProgressionConfigProvider& settings;
    PlayerProjectileDataManager& projectiles;
    VehicleBuildCalculator& builds;
    OrderedMap<std::string, Progress> vehicles; // also those of other versions of the game
    std::string selectedVehicleId;
    Observable<PlayerVehicleData> current;
    Subscription updating; // the first of all who listen to Changed
};

} // namespace KV
