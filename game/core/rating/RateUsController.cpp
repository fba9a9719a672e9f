/*
 * Has the publisher's SDK show its rating popup, unless that was shown before or the configured
 * restrictions don't pass.
 */
#include "game/core/rating/RateUsController.h"

#include "game/core/restrictions/RestrictionsProcessor.h"
#include "partners/MoravelSdk.h"

namespace KV
{

bool RateUsController::TryShowRateUsPopup() const
{
    Partners::MoravelSdk& publisher = Partners::MoravelSdk::Current();
    if (publisher.IsRatePopupShown() || !restrictions.IsPassed(config.Restrictions)) return false;
    publisher.ShowRatePopup();
    return true;
}

} // namespace KV
