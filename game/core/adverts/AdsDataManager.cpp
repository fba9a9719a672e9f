/*
 * Carries the advert counters and the no-adverts flag between memory and the save.
 */
#include "game/core/adverts/AdsDataManager.h"

namespace KV
{

void AdsDataManager::SetNoAdsMode(bool value)
{
    if (noAdsMode.Value() == value) return;
    // The new value can be read at once, while an open deferral may hold back the telling.
    noAdsMode.SetSilently(value);
    notifications.NotifyOnce(noAdsMode);
}

void AdsDataManager::Load(const SaveData& data)
{
    InterstitialsViewsCounter.Set(data.Ads.InterstitialsViewCounter);
    RewardedViewsCounter.Set(data.Ads.RewardedViewCounter);
    SetNoAdsMode(data.Ads.IsNoAdsMode);
}

void AdsDataManager::Save(SaveData& data)
{
    data.Ads.InterstitialsViewCounter = InterstitialsViewsCounter.Value();
    data.Ads.RewardedViewCounter = RewardedViewsCounter.Value();
    data.Ads.IsNoAdsMode = noAdsMode.Value();
}

} // namespace KV
