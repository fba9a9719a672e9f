#pragma once

#include "engine/core/Observable.h"
#include "game/battle/aim/VehicleAim.h"

namespace KV
{

/// The player's last shot, to be drawn while he aims the next.
struct PlayerShotRecord
{
    VehicleAimAngles Angles;
    std::shared_ptr<KV::ProjectileConfig> ProjectileConfig;
    BallisticTrajectory Trajectory;
    WindShotSnapshot Wind;

    bool operator==(const PlayerShotRecord&) const = default;
};

/// An aim that the player is shown, and how near is near enough.
struct PlayerAimReference
{
    VehicleAimAngles Angles;
    KV::BallisticSolution BallisticSolution;
    WindShotSnapshot Wind;
    float AngleTolerance = 0;

    bool IsWithinRange(const VehicleAimAngles& angles) const
    {
        return IsPitchWithinRange(angles.Pitch) && IsYawWithinRange(angles.Yaw);
    }

    bool IsPitchWithinRange(float pitch) const { return IsNear(pitch, Angles.Pitch); }

    bool IsYawWithinRange(float yaw) const { return IsNear(yaw, Angles.Yaw); }

    bool operator==(const PlayerAimReference&) const = default;

private:
    bool IsNear(float angle, float reference) const { return std::abs(DeltaAngle(angle, reference)) <= AngleTolerance; }
};

/// The player's aim in his turn, for everybody to watch. Within a turn it is armed until the shot; while a finger aims,
/// the preview is active and the shot is being prepared. What comes at the wrong moment changes nothing.
class PlayerAimState : public Living
{
public:
    const ReadOnly<VehicleAimSnapshot>& Current() const { return current; }

    /// These two have no value while there is none. They outlast turns.
    const ReadOnly<PlayerShotRecord>& LastShot() const { return lastShot; }

    const ReadOnly<PlayerAimReference>& ReferenceAim() const { return referenceAim; }

    const ReadOnly<bool>& IsArmed() const { return isArmed; }

    const ReadOnly<bool>& IsPreviewActive() const { return isPreviewActive; }

    /// From 0 to 1; never falls while a finger aims.
    const ReadOnly<float>& ShotPreparationProgress() const { return shotPreparationProgress; }

    void Initialize(const VehicleAimSnapshot& snapshot) { current.SetEach(ListenerFailed, snapshot); }

    void BeginTurn(const VehicleAimSnapshot& snapshot);
    void BeginPreview();
    void AdvanceShotPreparation(float progress);
    void Update(const VehicleAimSnapshot& snapshot);

    /// The shot leaves.
    void Release();
    void CancelPreview();
    void EndTurn();

    void RecordShot(const PlayerShotRecord& record) { lastShot.SetEach(ListenerFailed, record); }

    void SetReferenceAim(const PlayerAimReference& aim) { referenceAim.SetEach(ListenerFailed, aim); }

    void ClearReferenceAim() { referenceAim.Clear(); }

private:
    void ClearPreview();

    static constexpr std::string_view ListenerFailed = "A listener of the player's aim failed: {0}";

    Observable<VehicleAimSnapshot> current;
    Observable<PlayerShotRecord> lastShot;
    Observable<PlayerAimReference> referenceAim;
    Observable<bool> isArmed{false}, isPreviewActive{false};
    Observable<float> shotPreparationProgress{0.f};
};

} // namespace KV
