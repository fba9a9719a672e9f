/*
 * Redraws the previous, reference and current arcs in each late tick, or hides those without data.
 * An unarmed state hides them all, so the three draw methods run only while it is armed. The wind
 * of every arc passes through one config switch.
 */
#include "game/battle/aim/PlayerTrajectoryPreviewSystem.h"

namespace KV
{

void PlayerTrajectoryPreviewSystem::PostLateTick()
{
    if (!aimState.IsArmed().Value()) return previewView.HideAll();
    ShowPrevious();
    ShowReference();
    ShowCurrent();
}

void PlayerTrajectoryPreviewSystem::ShowPrevious()
{
    if (!aimState.LastShot().HasValue()) return previewView.HidePrevious();
    const PlayerShotRecord& shot = aimState.LastShot().Value();
    // The arc is rebuilt from the present origin, so it stays comparable with the current one
    // after the vehicle has moved.
    previewView.ShowPrevious(aimSystem.CreateTrajectoryAtCurrentOrigin(shot.Trajectory), GetPreviewWind(shot.Wind),
                             shot.Angles.Pitch, shootingConfig.PreviewMaxDistance,
                             shootingConfig.PreviewSampleInterval);
}

void PlayerTrajectoryPreviewSystem::ShowReference()
{
    if (!aimState.ReferenceAim().HasValue()) return previewView.HideReference();
    const PlayerAimReference& reference = aimState.ReferenceAim().Value();
    previewView.ShowReference(reference.BallisticSolution.Trajectory, GetPreviewWind(reference.Wind),
                              shootingConfig.ReferencePreviewMaxDistance, shootingConfig.PreviewSampleInterval);
}

void PlayerTrajectoryPreviewSystem::ShowCurrent()
{
    const VehicleAimAngles& angles = aimState.Current().Value().Angles;
    const std::optional<VehicleAimSolution> solution =
        aimState.IsPreviewActive().Value() ? aimSystem.CreateSolution(angles) : std::nullopt;
    // Empty without an active preview, or when the aim system finds no solution; both hide the
    // arc.
    if (!solution) return previewView.HideCurrent();
    const float progress = shootingConfig.ShowPreparationProgress ? aimState.ShotPreparationProgress().Value() : 1;
    // With a maximum of 40 and a progress of 0.25 the arc is drawn up to 10, and it reaches full
    // length when the shot is ready.
    previewView.ShowCurrent(solution->Trajectory, GetPreviewWind(solution->Wind), angles.Pitch,
                            shootingConfig.PreviewMaxDistance * progress, shootingConfig.PreviewSampleInterval);
}

WindShotSnapshot PlayerTrajectoryPreviewSystem::GetPreviewWind(const WindShotSnapshot& wind) const
{
    return windConfig.ApplyWindToTrajectoryPreview ? wind : WindShotSnapshot();
}

void PlayerTrajectoryPreviewSystem::Dispose()
{
    previewView.HideAll();
}

} // namespace KV
