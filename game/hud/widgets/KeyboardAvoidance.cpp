/*
 * Moves the panel by an offset of its own that eases towards a goal: the needed lift while the
 * field has focus, zero otherwise. The goal is worked out anew in each late update, so it follows
 * the keyboard's height.
 */
#include "game/hud/widgets/KeyboardAvoidance.h"

#include "engine/core/Clock.h"
#include "engine/host/Application.h"
#include "engine/host/Device.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>

namespace KV
{

namespace
{

// Damping only nears its goal; within this distance the offset snaps to it, so that it gets to 0
// and LateUpdate can rest.
constexpr float SettleDistance = 0.5f;

} // namespace

void KeyboardAvoidance::LateUpdate()
{
    const bool isTyping = inputField && inputField->IsFocused();
    // Goes on after typing ends until the panel is back in its place.
    if (!target || (!isTyping && offset <= 0)) return;
    const float goal = isTyping ? FindLift() : 0, dt = static_cast<float>(Clock::Current().UnscaledDelta());
    float value = smoothTime > 0 ? SmoothDamp(offset, goal, velocity, smoothTime, dt) : goal;
    if (std::abs(value - goal) <= SettleDistance)
    {
        velocity = 0;
        value = goal;
    }
    Lift(value);
}

/// How far the panel has to be above its place.
float KeyboardAvoidance::FindLift() const
{
    const Device& device = Application::Current().Device();
    const RectTransform* parent = target->ParentRect();
    Canvas* canvas = target->Object().GetInParents<Canvas>();
    if (device.KeyboardHeight <= 0 || !bottomReference || !parent || !canvas) return 0;
    const std::optional<Vec2> keyboard = parent->FromScreen({0, device.KeyboardHeight});
    const std::optional<Vec2> safeTop = parent->FromScreen({0, canvas->PixelRect().Max.y - device.SafeMargins.Top});
    if (!keyboard || !safeTop) return 0;
    // The current lift is taken out of both edges, or the goal would change with every step the
    // panel makes.
    const float bottom = bottomReference->Convert(bottomReference->GetRect().Min, *parent).y - offset;
    const float top = target->Convert(target->GetRect().Max, *parent).y - offset;
    // With the keyboard's top at 300, padding 24 and the bottom at 200, 124 are needed; if only
    // 100 are free above the panel, it rises by 100.
    return std::max(0.f, std::min(keyboard->y + padding - bottom, safeTop->y - top));
}

void KeyboardAvoidance::Lift(float value)
{
    // Only the difference is applied, so changes that others make to the panel's offset survive.
    const float move = value - std::exchange(offset, value);
    if (target) target->SetOffset(target->Offset() + Vec2(0, move));
}

void KeyboardAvoidance::OnDisabled()
{
    // Puts the panel back at once, since there are no more updates to ease it down.
    Lift(0);
    velocity = 0;
}

} // namespace KV
