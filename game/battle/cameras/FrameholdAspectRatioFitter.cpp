/*
 * Sets a camera's vertical field of view so that an authored view size fits the screen's shape in
 * the chosen way.
 */
#include "game/battle/cameras/FrameholdAspectRatioFitter.h"

namespace KV
{

void FrameholdAspectRatioFitter::Adjust(VirtualCamera&, CameraState& state, CameraStage stage, float)
{
    if (stage != adjustStage || aspectMode == CameraAspectMode::None || !(state.Aspect > 0)) return;
    // Both are half heights at a distance of 1: a width of 0.65 on an aspect of 0.5 needs 0.65.
    const float forWidth = viewSizeAspect.x / (2 * state.Aspect), forHeight = viewSizeAspect.y / 2;
    float tangent = forWidth;
    if (aspectMode == CameraAspectMode::HeightControlsWidth) tangent = forHeight;
    if (aspectMode == CameraAspectMode::FitInParent) tangent = std::max(forWidth, forHeight);
    if (aspectMode == CameraAspectMode::EnvelopeParent) tangent = std::min(forWidth, forHeight);
    state.Lens.FieldOfView = 2 * ToDegrees(std::atan(tangent));
}

} // namespace KV
