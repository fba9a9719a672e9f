#pragma once

#include "engine/ui/layout/SafeArea.h"
#include "game/common/UsingEngine.h"

namespace KV
{

// They make room for the banner at the lower edge of the screen while it is there.

/// Beside a SafeArea: it ends above the banner.
class BottomAdBannerMarginsProvider : public UiComponent, public IMarginsProvider
{
public:
    Insets MarginsFor(SafeArea& area) override;

private:
    float padding = 0; // units of the canvas between the two

    BOOST_DESCRIBE_CLASS(BottomAdBannerMarginsProvider, (UiComponent), (), (), (padding))
};

/// The last element of a column that reaches the lower edge: as high as the banner.
class AdBannerLayoutElement : public UiComponent
{
public:
    LayoutSize MeasureLayout(LayoutAxis axis) override;

private:
    float padding = 0;

    BOOST_DESCRIBE_CLASS(AdBannerLayoutElement, (UiComponent), (), (), (padding))
};

} // namespace KV
