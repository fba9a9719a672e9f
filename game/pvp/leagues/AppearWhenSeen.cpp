/*
 * Lets a list element grow in or vanish by its place against the upper edge of the scroll view.
 * LateUpdate compares the two and flips isSeen, Show starts the growth and the swing, and Stop
 * ends both. Disabling restores the full size.
 */
#include "game/pvp/leagues/AppearWhenSeen.h"

#include "engine/scene/SceneObject.h"

namespace KV
{

void AppearWhenSeen::OnEnabled()
{
    isSeen = true;
}

void AppearWhenSeen::OnDisabled()
{
    Stop();
    Scale(1);
}

void AppearWhenSeen::Stop()
{
    appearing.Cancel();
    // Without a running swing there is no rotation to put back, and rest may never have been set.
    if (!swinging.IsActive()) return;
    swinging.Cancel();
    GetTransform().SetLocalRotation(rest);
}

void AppearWhenSeen::Show()
{
    appearing = Animate(0.f, 1.f, showDuration, [this](float value) { Scale(value); }, {.Easing = Ease::OutQuad});
    if (!showRotation) return;
    // Hiding has already stopped an earlier swing, so this is the upright rotation and not a
    // tilted one.
    rest = GetTransform().LocalRotation();
    const auto turn = [this](Vec3 degrees) { GetTransform().SetLocalRotation(rest * FromEuler(degrees)); };
    swinging = Punch(Vec3(), showRotationPunch, showRotationDuration, turn,
                     {.Frequency = showRotationVibrato, .Damping = showRotationElasticity}, {.Easing = Ease::OutQuad});
}

/// Its own scale may be zero, so its edges are measured by the element above.
void AppearWhenSeen::LateUpdate()
{
    const auto* scroll = Object().GetInParents<ScrollView>();
    const auto* parent = GetTransform().Parent() ? GetTransform().Parent()->As<RectTransform>() : nullptr;
    if (!scroll || !parent) return;
    const auto& element = *GetTransform().As<RectTransform>();
    const float edge = scroll->View().ScreenRect().Max.y, middle = element.LocalPosition().y;
    const bool isEntering = parent->ToScreen({0, middle}).y <= edge;
    // Entering is judged by the element's position, leaving by its lower side, which keeps it from
    // flickering at the edge. With the edge at 100 and the lower side 20 below the position, it
    // vanishes above 120 and returns at 100; between them nothing changes.
    const bool isOut = parent->ToScreen({0, middle + element.GetRect().Min.y}).y > edge;
    if (isSeen && isOut)
    {
        isSeen = false;
        Stop();
        Scale(0);
    }
    else if (!isSeen && isEntering)
    {
        isSeen = true;
        Show();
    }
}

} // namespace KV
