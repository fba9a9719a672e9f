#include "game/hud/widgets/TweenAnimations.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"

#include <cmath>
#include <numbers>

namespace KV
{

Task<bool> WaitForCompletionAsync(Ref<TweenAnimation> animation, Token cancellation)
{
    return UnlessCancelled(
        WaitUntil([animation] { return !animation || !animation->IsPlaying(); }, std::move(cancellation)));
}

void EaselineAnimationTransition::Prepare()
{
    if (animation) animation->Stop();
}

Task<> EaselineAnimationTransition::Animate()
{
    if (!animation) return {};
    animation->Restart();
    return WaitForCompletionAsync(animation, DestroyToken());
}

Tween TransformOrbitAnimation::Play()
{
    if (!target) return {};
    center = target->LocalPosition();
    return Animate(0.f, 2 * std::numbers::pi_v<float>, period, [this](float angle) { Apply(angle); },
                   {.Scaled = !ignoreTimeScale, .Loops = -1});
}

void TransformOrbitAnimation::OnStopped()
{
    if (target) target->SetLocalPosition(center);
}

void TransformOrbitAnimation::Apply(float angle)
{
    if (!target) return;
    const float turned = clockwise ? -angle : angle;
    target->SetLocalPosition(center + Vec3(std::cos(turned), std::sin(turned), 0) * radius);
}

} // namespace KV
