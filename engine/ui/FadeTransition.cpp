/*
 * Drives opacity and size by one share, where 0 is unseen and 1 fully there. Prepare picks the
 * direction that Animate then reads, so it has to run first; CleanUp ends at 1 in either
 * direction.
 */
#include "engine/ui/FadeTransition.h"

#include "engine/async/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UIView.h"

namespace Engine
{

void FadeTransition::Prepare()
{
    const UIView* view = Get<UIView>();
    // Without a view, the transition counts as appearing.
    isComing = !view || view->State() != ViewState::Hiding;
    Show(isComing ? 0.f : 1.f);
}

Task<> FadeTransition::Animate()
{
    const float from = isComing ? 0.f : 1.f;
    const Ease ease = isComing ? Ease::OutCubic : Ease::InCubic;
    return Engine::Animate(from, 1 - from, Seconds,
                           [self = Ref(*this)](float share) {
                               if (self) self->Show(share);
                           },
                           {.Easing = ease})
        .Wait();
}

void FadeTransition::CleanUp()
{
    Show(1);
}

void FadeTransition::Show(float share)
{
    Object().GetOrAdd<CanvasGroup>().Alpha = share;
    // With a Scale of 0.8, a share of 0.5 gives a size of 0.9.
    if (Scale != 1) GetTransform().SetLocalScale(Vec3(Lerp(Scale, 1.f, share)));
}

} // namespace Engine
