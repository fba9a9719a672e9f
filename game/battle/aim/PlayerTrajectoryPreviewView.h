#pragma once

#include "game/battle/aim/TrajectoryPreviewController.h"
#include "game/combat/shots/ShootingConfig.h"

namespace KV
{

/// Up to three arcs: the last shot, one to copy, and what the player aims at. The one to copy lies over the last shot,
/// the present aim over both; without one to copy, the steeper of the two others lies on top.
class PlayerTrajectoryPreviewView : public Component
{
public:
    void Construct(const ShootingConfig& config) { shootingConfig = &config; }

    void ShowPrevious(const BallisticTrajectory& trajectory, const WindShotSnapshot& wind, float pitch,
                      float maxDistance, float sampleInterval);
    void HidePrevious();

    /// Stays hidden while the present aim is highlighted, if the settings say so.
    void ShowReference(const BallisticTrajectory& trajectory, const WindShotSnapshot& wind, float maxDistance,
                       float sampleInterval);
    void HideReference();

    void ShowCurrent(const BallisticTrajectory& trajectory, const WindShotSnapshot& wind, float pitch,
                     float maxDistance, float sampleInterval);
    void HideCurrent();
    void HideAll();

    /// The present aim is good.
    void SetCurrentHighlighted(bool highlighted);

    void OnCreated() override { HideAll(); }

private:
    bool MustHideReference() const;
    void UpdateCurrentSortingOrder();

    const ShootingConfig* shootingConfig = nullptr;
    Ref<TrajectoryPreviewController> previous, reference, current;
    std::optional<float> previousPitch, currentPitch;
    bool isCurrentHighlighted = false, isReferenceVisible = false;

    BOOST_DESCRIBE_CLASS(PlayerTrajectoryPreviewView, (Component), (), (), (previous, reference, current))
};

} // namespace KV
