#pragma once

#include "engine/data/TypeOf.h"
#include "engine/render/particles/LineRenderer.h"
#include "engine/scene/SceneObject.h"
#include "game/combat/shots/BallisticTrajectory.h"
#include "game/combat/wind/WindShotSnapshot.h"

namespace KV
{

/// Draws one arc of flight with the line renderer of its object.
class TrajectoryPreviewController : public Component
{
public:
    /// Up to that length of its path, with a point for each interval of flight. What isn't finite isn't drawn.
    void Show(const BallisticTrajectory& trajectory, const WindShotSnapshot& wind, float maxDistance,
              float sampleInterval);

    void Hide() { Line().SetEnabled(false); }

    /// Green instead of its own colours.
    void SetHighlighted(bool highlighted);

    void SetSortingOrder(int sortingOrder) { Line().Settings.SortingOrder = sortingOrder; }

    void OnCreated() override { InitializeColorGradients(); }

    static void Mark(Marks<TrajectoryPreviewController>& marks) { marks.Needs<LineRenderer>(); }

private:
    LineRenderer& Line() const { return *Get<LineRenderer>(); }

    void InitializeColorGradients();

    float widening = 0; // metres for each second of flight, so that one sees from afar where it ends
    std::optional<Gradient> normalColorGradient;
    Gradient highlightedColorGradient;

    BOOST_DESCRIBE_CLASS(TrajectoryPreviewController, (Component), (), (), (widening))
};

} // namespace KV
