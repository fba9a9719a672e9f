#pragma once

#include "game/core/adverts/AdsConfig.h"
#include "game/core/save/DeferredNotifications.h"
#include "game/core/save/SaveData.h"

#include <memory>

namespace KV
{

/// What the game remembers of adverts, whoever shows them.
class AdsDataManager : public Living, public ISavable
{
public:
    explicit AdsDataManager(std::shared_ptr<AdsConfig> config) : config(std::move(config)) {}

    const AdsConfig& Config() const { return *config; }

    /// The player has bought it: nothing is shown that he didn't ask for.
    const ReadOnly<bool>& NoAdsMode() const { return noAdsMode; }

    void SetNoAdsMode(bool value);

    /// How many he has seen so far, and how many of those that pay a reward, to their end.
    Observable<int> InterstitialsViewsCounter{0}, RewardedViewsCounter{0};

    NotificationDeferral DeferNotifications() { return NotificationDeferral(notifications); }

    void Load(const SaveData& data) override;
    void Save(SaveData& data) override;

private:
    std::shared_ptr<AdsConfig> config;
    Observable<bool> noAdsMode{false};
    DeferredNotifications notifications;
};

} // namespace KV
