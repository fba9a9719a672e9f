/*
 * Shows the banner when its restrictions pass, and in CoreOnly mode hides it at each window
 * change.
 */
#include "game/core/adverts/AdsBannerController.h"

#include "game/core/adverts/IAdsService.h"
#include "game/core/restrictions/RestrictionsProcessor.h"

namespace KV
{

void AdsBannerController::Initialize()
{
    windowChanged = uiFrame.CurrentChanged.Subscribe([this](auto...) {
        if (data.Config().BannerDisplayMode == AdsBannerDisplayMode::CoreOnly) DeactivateBanner();
    });
}

void AdsBannerController::TryActivateBanner()
{
    // Also hides a banner already shown, if the restrictions no longer pass.
    ads.SetBannerActive(restrictions.IsPassed(data.Config().AdBannerRestrictions));
}

void AdsBannerController::DeactivateBanner()
{
    ads.SetBannerActive(false);
}

} // namespace KV
