#pragma once

#include "engine/ui/UiComponent.h"

namespace Engine
{

class SafeArea;

/// Beside a SafeArea: asks for more room at the edges, for an advert for example.
class IMarginsProvider
{
public:
    /// In pixels. Asked in each frame.
    virtual Insets MarginsFor(SafeArea& area) = 0;

protected:
    ~IMarginsProvider() = default;
};

/// Fills its parent, which fills the screen, but for what notches, round corners and adverts cover.
class SafeArea : public UiComponent
{
public:
    /// From the canvas's units.
    float ToPixels(float units) const;

    void ArrangeSelf(LayoutAxis axis) override;

private:
    Insets Margins(); // in the canvas's units

    BOOST_DESCRIBE_CLASS(SafeArea, (UiComponent), (), (), ())
};

} // namespace Engine
