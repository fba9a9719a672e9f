/*
 * Shows up to three arcs through three preview controllers and decides which of them is drawn on
 * top. The remembered pitches, the visibility of the reference and the highlight flag are the
 * shared state. UpdateCurrentSortingOrder turns the first two into the place of the current arc,
 * so they must be up to date before it runs. The highlight can force the reference away, both when
 * it is switched on and when somebody tries to show the reference.
 */
#include "game/battle/aim/PlayerTrajectoryPreviewView.h"

namespace KV
{

void PlayerTrajectoryPreviewView::ShowPrevious(const BallisticTrajectory& trajectory, const WindShotSnapshot& wind,
                                               float pitch, float maxDistance, float sampleInterval)
{
    previousPitch = pitch;
    previous->SetSortingOrder(0);
    previous->Show(trajectory, wind, maxDistance, sampleInterval);
}

void PlayerTrajectoryPreviewView::HidePrevious()
{
    previousPitch.reset();
    previous->Hide();
}

bool PlayerTrajectoryPreviewView::MustHideReference() const
{
    return isCurrentHighlighted && shootingConfig && shootingConfig->HideReferenceWhenCurrentHighlighted;
}

void PlayerTrajectoryPreviewView::ShowReference(const BallisticTrajectory& trajectory, const WindShotSnapshot& wind,
                                                float maxDistance, float sampleInterval)
{
    if (MustHideReference()) return HideReference();
    // Set before UpdateCurrentSortingOrder, which reads it to lift the current arc to 2, over the
    // reference at 1 and the previous arc at 0.
    isReferenceVisible = true;
    previous->SetSortingOrder(0);
    reference->SetSortingOrder(1);
    UpdateCurrentSortingOrder();
    reference->Show(trajectory, wind, maxDistance, sampleInterval);
}

void PlayerTrajectoryPreviewView::HideReference()
{
    isReferenceVisible = false;
    reference->Hide();
    UpdateCurrentSortingOrder();
}

void PlayerTrajectoryPreviewView::ShowCurrent(const BallisticTrajectory& trajectory, const WindShotSnapshot& wind,
                                              float pitch, float maxDistance, float sampleInterval)
{
    currentPitch = pitch;
    UpdateCurrentSortingOrder();
    current->Show(trajectory, wind, maxDistance, sampleInterval);
}

void PlayerTrajectoryPreviewView::HideCurrent()
{
    currentPitch.reset();
    current->Hide();
}

void PlayerTrajectoryPreviewView::HideAll()
{
    HidePrevious();
    HideCurrent();
    HideReference();
}

void PlayerTrajectoryPreviewView::SetCurrentHighlighted(bool highlighted)
{
    isCurrentHighlighted = highlighted;
    current->SetHighlighted(highlighted);
    // Ending the highlight doesn't bring the reference back; that takes another ShowReference.
    if (MustHideReference()) HideReference();
}

void PlayerTrajectoryPreviewView::UpdateCurrentSortingOrder()
{
    // Equal pitches count as steeper: with a previous pitch of 30, a current one of 30 gets order
    // 1 and one of 29 gets 0. If either pitch is missing, the order is 0 too.
    const bool isSteeper = previousPitch && currentPitch && *currentPitch >= *previousPitch;
    current->SetSortingOrder(isReferenceVisible ? 2 : isSteeper ? 1 : 0);
}

} // namespace KV
