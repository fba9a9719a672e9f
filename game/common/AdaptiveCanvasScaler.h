#pragma once

#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Fits its canvas to screens of all shapes: narrow ones by their width, wide ones by their height, and those between
/// by something of both.
class AdaptiveCanvasScaler : public Component
{
public:
    // Width divided by height.
    float MatchWidthMinAspectRatio = 0;
    float MatchHeightMaxAspectRatio = 0;

    void OnCreated() override;
    void LateUpdate() override;

    static void Mark(Marks<AdaptiveCanvasScaler>& marks);

private:
    BOOST_DESCRIBE_CLASS(AdaptiveCanvasScaler, (Component), (MatchWidthMinAspectRatio, MatchHeightMaxAspectRatio), (),
                         ())
};

} // namespace KV
