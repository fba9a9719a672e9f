/*
 * Draws the player's progress along the road and reports whether the pin is in view. Shares count
 * from the lower end while scroll offsets count from the top, so PinDepth converts between them.
 */
#include "game/pvp/leagues/PvpLeaguesRoadBinder.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/layout/Layout.h"

namespace KV
{

void PvpLeaguesRoadBinder::DeclareBindings()
{
    // Nothing to do on a change: LateUpdate reads both values each frame.
    On(reached, [](float) {});
    On(best, [](float) {});
    On(focusRequested, [this] { Focus(focusDuration); });
    On(pinMoved);
}

void PvpLeaguesRoadBinder::OnEnabled()
{
    Binder::OnEnabled();
    isNew = true;
}

float PvpLeaguesRoadBinder::PinDepth() const
{
    return Get<ScrollView>()->Content->GetRect().Size().y * (1 - reached.Value());
}

void PvpLeaguesRoadBinder::LateUpdate()
{
    const auto& scroll = *Get<ScrollView>();
    // The first focus needs the content's real height, so the layout is built right away.
    if (isNew) Layout::RebuildNow(scroll.Element());
    const float length = scroll.Content->GetRect().Size().y;
    // Leaves isNew set, so the first focus waits until the road has a length.
    if (length <= 0) return;
    reachedFill->SetSize(LayoutAxis::Height, length * reached.Value());
    bestFill->SetSize(LayoutAxis::Height, length * best.Value());
    pin->SetOffset({pin->Offset().x, length * reached.Value()});
    if (std::exchange(isNew, false)) Focus(0);

    const float half = pin->Size().y / 2, view = scroll.View().GetRect().Size().y;
    const float top = PinDepth() - half - scroll.Offset().y, bottom = top + 2 * half;
    // Zero while any part of the pin is in view. With a view of 1000 and the pin's top at 1050, it
    // reports -50.
    pinMoved.Execute(bottom < 0 ? -bottom : std::min(view - top, 0.f));
}

void PvpLeaguesRoadBinder::Focus(double seconds)
{
    auto& scroll = *Get<ScrollView>();
    // With a focusHeight of 0.35 and a view of 1000, the pin comes to stand 650 below the view's
    // top, unless an end of the road is nearer.
    const float top = PinDepth() - scroll.View().GetRect().Size().y * (1 - focusHeight);
    scroll.ScrollTo(Vec2(0, std::clamp(top, 0.f, scroll.MaxOffset().y)), seconds);
}

} // namespace KV
