#pragma once

#include "engine/data/TypeOf.h"
#include "engine/render/camera/CameraExtension.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What counts when the screen has another shape than the authored view.
enum class CameraAspectMode
{
    None,
    WidthControlsHeight,
    HeightControlsWidth,
    FitInParent,   // all of the authored view is seen
    EnvelopeParent // nothing but the authored view is seen
};
BOOST_DESCRIBE_ENUM(CameraAspectMode, None, WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent)

/// Widens or narrows a virtual camera's view, so that what the author wanted to show is seen on any screen.
class FrameholdAspectRatioFitter : public CameraExtension
{
public:
    void Adjust(VirtualCamera& camera, CameraState& state, CameraStage stage, float seconds) override;

private:
    CameraAspectMode aspectMode = CameraAspectMode::FitInParent;
    Vec2 viewSizeAspect{0.6495f, 1.1547f}; // the whole view at a distance of 1: 9:16 with 60 degrees
    CameraStage adjustStage = CameraStage::Final;

    BOOST_DESCRIBE_CLASS(FrameholdAspectRatioFitter, (CameraExtension), (), (),
                         (aspectMode, viewSizeAspect, adjustStage))
};

} // namespace KV
