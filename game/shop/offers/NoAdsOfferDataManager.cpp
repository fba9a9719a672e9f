/*
 * Tells whether the no-ads offer may be made and, counted in adverts seen, when it may come by
 * itself again: MarkShown stores the counter value that IsRepeatDue compares with.
 */
#include "game/shop/offers/NoAdsOfferDataManager.h"

#include "game/core/adverts/AdFreePassDataManager.h"
#include "game/core/adverts/AdsDataManager.h"
#include "game/core/adverts/IAdsService.h"
#include "game/core/restrictions/RestrictionsProcessor.h"

#include <limits>

namespace KV
{

bool NoAdsOfferDataManager::IsAvailable() const
{
    return !ads.IsNoAdsMode() && restrictions->IsPassed(config.Restrictions);
}

bool NoAdsOfferDataManager::CanAutoShow() const
{
    return IsAvailable() && !pass.IsActive();
}

bool NoAdsOfferDataManager::IsRepeatDue() const
{
    return saved.HasBeenShown && views.InterstitialsViewsCounter.Value() >= saved.InterstitialsViewsCooldownEnd;
}

void NoAdsOfferDataManager::MarkShown()
{
    // Added in 64 bits so that the sum can't overflow: 7 seen and a cooldown of 2 give 9. A
    // negative cooldown counts as 0, and the end is capped at the int maximum.
    const std::int64_t end =
        std::int64_t(views.InterstitialsViewsCounter.Value()) + std::max(0, config.InterstitialsViewsCooldown);
    saved.HasBeenShown = true;
    saved.InterstitialsViewsCooldownEnd =
        static_cast<int>(std::min<std::int64_t>(end, std::numeric_limits<int>::max()));
}

} // namespace KV
