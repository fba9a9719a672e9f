/*
 * Records where the object was in each particle step, drops places that are too old, and hands the
 * rest to Ribbons as one band when it is drawn. The subscription lasts from OnEnabled to
 * OnDisabled.
 */
#include "engine/render/particles/TrailRenderer.h"

#include "engine/host/Application.h"
#include "engine/render/DrawList.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <ranges>

namespace Engine
{

void TrailRenderer::OnEnabled()
{
    Renderer::OnEnabled();
    Clear();
    step = Application::Current().On(FrameStep::Particles, [this] { Follow(); });
}

void TrailRenderer::OnDisabled()
{
    step.Reset();
    Renderer::OnDisabled();
}

/// The last place is that of the object and moves with it, until it is far enough from the one before.
void TrailRenderer::Follow()
{
    const double now = Clock::Current().Now();
    const Place here{GetTransform().Position(), now};
    const std::size_t count = places.size();
    // The place before the last stays fixed while the last one is overwritten, so the band reaches
    // the object without a new point in each frame.
    if (count < 2 || Distance(places[count - 2].Position, places[count - 1].Position) >= PointDistance)
        places.push_back(here);
    else
        places.back() = here;
    const auto isFresh = [&](const Place& place) { return now - place.Time <= Seconds; };
    // Times rise along the list, so the stale places are all at its front.
    places.erase(places.begin(), std::ranges::find_if(places, isFresh));
}

Box TrailRenderer::WorldBounds() const
{
    if (places.empty()) return {};
    Box bounds = Box::Nothing();
    for (const Place& place : places)
        bounds.Encapsulate(place.Position);
    // The band turns with the viewer, so its half width may reach out along any axis.
    const Vec3 reach(std::max(Width, EndWidth) / 2);
    return {bounds.Min - reach, bounds.Max + reach};
}

void TrailRenderer::AddTo(DrawList& list)
{
    static const Matrix4 world;
    points.clear();
    for (const Place& place : std::views::reverse(places))
        points.push_back(place.Position);
    ribbons.Clear();
    ribbons.Add(points, Width, EndWidth, Colors);
    list.Add(*this, VertexKind::Ribbons, ribbons.Upload(), world);
}

} // namespace Engine
