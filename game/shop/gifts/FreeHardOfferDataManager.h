#pragma once

#include "game/core/save/SaveData.h"
#include "game/shop/gifts/FreeHardOfferConfig.h"

namespace KV
{

/// How often the player has taken today's gift, and when the next day begins.
class FreeHardOfferDataManager : public Living, public ISavable
{
public:
    explicit FreeHardOfferDataManager(const FreeHardOfferConfig& config) : config(config) {}

    const FreeHardOfferConfig& Config() const { return config; }

    int FreeClaimsRemaining() const { return GetRemaining(config.FreeClaimsPerDay, saved.FreeClaimsUsed); }

    int RewardedClaimsRemaining() const { return GetRemaining(config.RewardedClaimsPerDay, saved.RewardedClaimsUsed); }

    UtcTime NextReset() const { return saved.NextReset; }

    /// Begins a new day when the old one is over, and works out anew when it ends if that can't be right. Whether
    /// anything has changed.
    bool RefreshPeriod(UtcTime utcNow);

    /// All is there again; the next refresh says until when.
    void ExpirePeriod() { saved = {}; }

    void RecordClaim(bool isRewarded);

    void Load(const SaveData& data) override;

    void Save(SaveData& data) override { data.FreeHardOffer = saved; }

private:
    static int GetRemaining(int perDay, int used) { return std::max(0, std::max(0, perDay) - used); }

    const FreeHardOfferConfig& config;
    FreeHardOfferSaveData saved;
};

} // namespace KV
