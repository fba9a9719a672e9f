/*
 * Declares a debug page that changes the player's progress through the managers that hold it.
 * AddOptions binds the private methods to the page, and these do the work when an option is used.
 * The page keeps no state of its own, only references to services that must outlive it.
 */
#pragma once

#include "game/core/debug/DebugOptions.h"

namespace KV
{

// Names are enough here, because the class only holds references; the source file includes what it
// calls.
class ContentAcquisitionService;
class GameContentGrantingSystem;
class MetaProgressionConfigProvider;
class PersistenceManager;
class PlayerProgressionDataManager;
class PlayerProjectileDataManager;
class PlayerVehicleDataManager;
class DailyChestsDataManager;
class ProjectileCardsDataManager;

/// Lets developers own everything, or start anew.
class MetaProgressionDebugOptions : public DebugOptions
{
public:
    MetaProgressionDebugOptions(MetaProgressionConfigProvider& settings, PlayerProgressionDataManager& progression,
                                PlayerProjectileDataManager& projectiles, PlayerVehicleDataManager& vehicles,
                                ProjectileCardsDataManager& cards, DailyChestsDataManager& chests,
                                GameContentGrantingSystem& granting, ContentAcquisitionService& acquisition,
                                PersistenceManager& persistence)
        : DebugOptions("Progress"), settings(settings), progression(progression), projectiles(projectiles),
          vehicles(vehicles), cards(cards), chests(chests), granting(granting), acquisition(acquisition),
          persistence(persistence)
    {}

protected:
    void AddOptions(DebugPage& page) override;

private:
    void SetLevel(int level);
    // Takes a double because the page edits the value as one; NaN is ignored.
    void SetExperience(double experience);
    void GrantAllAmmo();
    void GrantAllTanks();
    // Reaches further than its name: cards and daily chests start anew too, and loadouts are
    // brought in line.
    void ResetAmmo();
    // Resets the vehicles alone, without granting automatic content afterwards.
    void ResetTanks();

    // Lists the projectiles and vehicles that the two Grant methods walk through.
    MetaProgressionConfigProvider& settings;
    PlayerProgressionDataManager& progression;
    PlayerProjectileDataManager& projectiles;
    PlayerVehicleDataManager& vehicles;
    ProjectileCardsDataManager& cards;
    DailyChestsDataManager& chests;
    // Grants go through here and not straight to the managers, with "cheats" as the cause.
    GameContentGrantingSystem& granting;
    ContentAcquisitionService& acquisition;
    PersistenceManager& persistence;
};

} // namespace KV
