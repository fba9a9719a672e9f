/*
 * Plays authored animations as view transitions, and supplies two tracks that move or scale
 * objects from code. A track's Play returns the tween whose updates set the transforms, and its
 * OnStopped brings them to their resting state.
 */
#include "game/hud/widgets/TweenAnimations.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace KV
{

Task<bool> WaitForCompletionAsync(Ref<TweenAnimation> animation, Token cancellation)
{
    // An animation that no longer exists counts as finished, so the answer is true.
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

/// The children may not be there yet.
void PopUpTrack::Prepare()
{
    if (Target) Target->SetLocalScale(Vec3(0));
}

Tween PopUpTrack::Play()
{
    if (!Target) return {};
    // Prepare hid the target as a whole; from here on Show scales the children one by one.
    Target->SetLocalScale(Vec3(1));
    shown = 0;
    // Three children with the default values give 0.49 seconds; the last one begins at 0.16 and is
    // full at 0.41.
    const float seconds = Step * static_cast<float>(Target->ChildCount()) + Duration;
    return Animate(0.f, seconds, seconds, [this](float now) { Show(now); });
}

void PopUpTrack::OnStopped()
{
    // With the count at its largest, Show brings the children to full size without raising Each
    // for those skipped.
    shown = std::numeric_limits<int>::max();
    Show(std::numeric_limits<float>::max());
}

void PopUpTrack::Show(float seconds)
{
    for (int i = 0; Target && i < Target->ChildCount(); i++)
    {
        const float share = std::clamp((seconds - Step * static_cast<float>(i)) / Duration, 0.f, 1.f);
        Target->Child(i).SetLocalScale(Vec3(Evaluate(Ease::OutBack, share)));
        if (share == 0 || i < shown) continue;
        shown = i + 1;
        Each.Raise();
    }
}

Tween TransformOrbitAnimation::Play()
{
    if (!target) return {};
    // Read anew at each Play, so the circle lies around wherever the target is then.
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
