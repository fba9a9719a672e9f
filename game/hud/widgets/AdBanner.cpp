/*
 * Turns the height of the active ad banner into a margin or a layout height; without a banner both
 * are 0, padding included.
 */
#include "game/hud/widgets/AdBanner.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "game/common/WireboxProvider.h"
#include "game/core/adverts/IAdsService.h"

namespace KV
{

namespace
{

/// In pixels; nothing while there is none.
std::optional<float> BannerHeight()
{
    const auto* ads = WireboxProvider::Resolve<IAdsService>();
    return ads && ads->IsBannerActive().Value() ? std::optional(ads->BannerSize()) : std::nullopt;
}

} // namespace

Insets BottomAdBannerMarginsProvider::MarginsFor(SafeArea& area)
{
    const std::optional<float> height = BannerHeight();
    // The margin is in pixels, so the padding is converted and the height isn't.
    return {.Bottom = height ? *height + area.ToPixels(padding) : 0};
}

LayoutSize AdBannerLayoutElement::MeasureLayout(LayoutAxis axis)
{
    const std::optional<float> height = BannerHeight();
    Canvas* canvas = Object().GetInParents<Canvas>();
    if (axis == LayoutAxis::Width || !height || !canvas) return {0, -1, -1};
    // Here pixels become canvas units: 150 pixels at a scale of 3 with padding 8 give 58.
    return {std::max(0.0f, *height / canvas->ScaleFactor() + padding), -1, -1};
}

} // namespace KV
