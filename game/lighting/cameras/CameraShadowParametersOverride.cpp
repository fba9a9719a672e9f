/*
 * Swaps the shared shadow settings for its own values just before its camera draws, and puts the
 * old ones back right after. The saved settings pointer doubles as the sign that a swap is in
 * force.
 */
#include "game/lighting/cameras/CameraShadowParametersOverride.h"

#include "engine/data/Marks.h"
#include "engine/render/Graphics.h"
#include "engine/render/camera/Camera.h"
#include "engine/scene/SceneObject.h"

namespace KV
{

void CameraShadowParametersOverride::Mark(Marks<CameraShadowParametersOverride>& marks)
{
    marks.Needs<Camera>();
}

void CameraShadowParametersOverride::OnEnabled()
{
    drawing = Camera::Drawing.Subscribe([this, own = Get<Camera>()](const Camera& camera) {
        // The signals report each camera that draws, hence the comparison with the one beside this
        // component.
        if (&camera == own) Apply();
    });
    drawn = Camera::Drawn.Subscribe([this, own = Get<Camera>()](const Camera& camera) {
        if (&camera == own) Restore();
    });
}

void CameraShadowParametersOverride::OnDisabled()
{
    drawing.Reset();
    drawn.Reset();
    // Without the subscriptions no later signal would undo a swap that is still in force.
    Restore();
}

void CameraShadowParametersOverride::Apply()
{
    // Otherwise a second call in a row would save the overriding values as the old ones.
    Restore();
    const std::shared_ptr<PipelineSettings>& settings = Graphics::Current().Settings;
    if (!settings->HasSunShadows || settings->ShadowDistance <= 0) return;
    changed = settings;
    distanceBefore = std::exchange(settings->ShadowDistance, shadowDistance);
    cascadesBefore = std::exchange(settings->ShadowCascadeCount, cascadesCount);
    borderBefore = std::exchange(settings->ShadowBorder, fadeDistance);
}

void CameraShadowParametersOverride::Restore()
{
    if (!changed) return;
    changed->ShadowDistance = distanceBefore;
    changed->ShadowCascadeCount = cascadesBefore;
    changed->ShadowBorder = borderBefore;
    changed = nullptr;
}

} // namespace KV
