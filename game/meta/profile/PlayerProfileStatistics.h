/*
 * Gathers the profile's figures from the data managers, the configuration and the trophy sources.
 * No result is kept, so each call reads the present state. The managers and the configuration are
 * held by reference and must outlive this object.
 */
#pragma once

#include "engine/inject/All.h"
#include "game/meta/profile/ITrophies.h"
#include "game/meta/profile/PlayerProfileDataManager.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

namespace KV
{

/// All figures that the profile shows, worked out when somebody asks.
class PlayerProfileStatistics
{
public:
    PlayerProfileStatistics(PlayerProfileDataManager& profile, PlayerProgressionDataManager& progression,
                            PlayerVehicleDataManager& vehicles, MetaProgressionConfigProvider& settings,
                            All<ITrophies> trophies)
        : profile(profile), progression(progression), vehicles(vehicles), settings(settings),
          trophies(std::move(trophies))
    {}

    int Level() const { return progression.Level(); }

    // Counts the configured vehicles, owned or not; TanksUnlocked walks the same list, so it can't
    // exceed this.
    int TanksTotal() const { return static_cast<int>(settings.Vehicles().size()); }

    int TanksUnlocked() const;

    /// The combat power of all owned vehicles together.
    int TotalPower() const;

    int Wins() const { return profile.Wins().Value(); }

    // Battles aren't stored by themselves: 2 wins and 1 loss make 3.
    int Battles() const { return SaturatingAdd(Wins(), profile.Losses().Value()); }

    float WinRatePercent() const
    {
        // Without battles the rate is 0 instead of a division by zero. The wins become a float
        // before they are multiplied, so the product can't overflow an int; 2 wins in 3 battles
        // give about 66.7.
        return Battles() < 1 ? 0 : static_cast<float>(Wins()) * 100 / static_cast<float>(Battles());
    }

    int BestWinStreak() const { return profile.LongestWinStreak().Value(); }

    float AccuracyPercent() const { return profile.AccuracyPercent().Value(); }

    int Trophies() const;

private:
    PlayerProfileDataManager& profile;
    PlayerProgressionDataManager& progression;
    PlayerVehicleDataManager& vehicles;
    MetaProgressionConfigProvider& settings;
    All<ITrophies> trophies; // none without duels
};

} // namespace KV
