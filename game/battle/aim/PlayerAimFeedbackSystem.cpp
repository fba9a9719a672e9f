/*
 * Turns the continuous aim angles into whole steps and plays a haptic and a sound when pitch or
 * yaw moves to another step. The start of a preview anchors both counters to the present aim
 * without feedback; later changes are measured against them. Changes outside a preview are
 * ignored.
 */
#include "game/battle/aim/PlayerAimFeedbackSystem.h"

#include "engine/audio/Sounds.h"
#include "engine/core/Clock.h"

#include <cmath>

namespace KV
{

namespace
{

// Keeps the division by the step size away from zero when the config holds zero or less.
constexpr float MinimumDegreesPerStep = 0.1f;
constexpr float StepHysteresis = 0.1f; // beyond the middle, so that an aim on the edge doesn't rattle

int NearestStep(float steps)
{
    return ToInt32(RoundHalfEven(steps));
}

bool TryAdvanceStep(float steps, int& step)
{
    // With step 3, a value of 3.55 is still held; 3.7 moves to 4, and going back to 3 then takes
    // less than 3.4.
    if (std::abs(steps - static_cast<float>(step)) <= 0.5f + StepHysteresis) return false;
    step = NearestStep(steps);
    return true;
}

} // namespace

void PlayerAimFeedbackSystem::Initialize()
{
    subscriptions[0] =
        aimState.Current().Subscribe([this](const VehicleAimSnapshot& snapshot) { HandleAimChanged(snapshot); });
    subscriptions[1] =
        aimState.IsPreviewActive().Subscribe([this](bool isActive) { HandlePreviewActivityChanged(isActive); });
    HandlePreviewActivityChanged(aimState.IsPreviewActive().Value());
}

void PlayerAimFeedbackSystem::Dispose()
{
    for (Subscription& subscription : subscriptions)
        subscription.Reset();
}

void PlayerAimFeedbackSystem::HandlePreviewActivityChanged(bool isActive)
{
    if (isActive && aimState.Current().HasValue()) AnchorSteps(aimState.Current().Value().Angles);
}

void PlayerAimFeedbackSystem::HandleAimChanged(const VehicleAimSnapshot& snapshot)
{
    if (!aimState.IsPreviewActive().Value()) return;
    const float degrees = GetDegreesPerStep();
    // A step size changed during the preview makes the old counters meaningless, so they are
    // anchored anew, silently.
    if (!Approximately(degrees, anchoredDegreesPerStep)) return AnchorSteps(snapshot.Angles);
    // Both axes advance before the test, as a short-circuit would leave yaw behind.
    const bool hasPitchAdvanced = TryAdvanceStep(snapshot.Angles.Pitch / degrees, pitchStep);
    const bool hasYawAdvanced = TryAdvanceStep(snapshot.Angles.Yaw / degrees, yawStep);
    if (hasPitchAdvanced || hasYawAdvanced) PlayFeedback();
}

void PlayerAimFeedbackSystem::AnchorSteps(const VehicleAimAngles& angles)
{
    anchoredDegreesPerStep = GetDegreesPerStep();
    pitchStep = NearestStep(angles.Pitch / anchoredDegreesPerStep);
    yawStep = NearestStep(angles.Yaw / anchoredDegreesPerStep);
}

float PlayerAimFeedbackSystem::GetDegreesPerStep() const
{
    return std::max(shootingConfig.AimFeedback.DegreesPerStep, MinimumDegreesPerStep);
}

void PlayerAimFeedbackSystem::PlayFeedback()
{
    const PlayerAimFeedbackConfig& feedback = shootingConfig.AimFeedback;
    const double now = Clock::Current().UnscaledNow();
    // Steps within the interval are counted but stay silent, and aren't made up for later.
    if (now - lastFeedbackTime < feedback.MinInterval) return;
    lastFeedbackTime = now;
    Haptics::Current().Play(feedback.Haptic);
    Sounds::Current().PlayUi(feedback.Sound.get());
}

} // namespace KV
