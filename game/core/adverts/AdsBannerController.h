/*
 * Turns requests for the banner, and changes of window, into calls on the advert service; it holds
 * no banner state itself.
 */
#pragma once

#include "engine/inject/Roles.h"
#include "engine/ui/UIFrame.h"
#include "game/core/adverts/AdsDataManager.h"

namespace KV
{

class IAdsService;
class RestrictionsProcessor;

/// Decides when the banner below the windows may be seen.
class AdsBannerController : public IInitializable, public IDisposable
{
public:
    AdsBannerController(const AdsDataManager& data, UIFrame& uiFrame, IAdsService& ads,
                        const RestrictionsProcessor& restrictions)
        : data(data), uiFrame(uiFrame), ads(ads), restrictions(restrictions)
    {}

    // Checks the restrictions at the moment of the call; if they change later, nothing happens
    // until the next one.
    void TryActivateBanner();
    void DeactivateBanner();

    void Initialize() override;

    // Ends the callback, which holds a pointer to this object.
    void Dispose() override { windowChanged = {}; }

private:
    const AdsDataManager& data;
    UIFrame& uiFrame;
    IAdsService& ads;
    const RestrictionsProcessor& restrictions;
    Subscription windowChanged;
};

} // namespace KV
