#pragma once

#include "engine/core/Observable.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/common/RangeValue.h"

namespace KV
{

/// One ruler of the battle: where the barrel points, where the last shot went, and where a reference says it should.
/// Angles are whole degrees, places on the ruler go from 0 to 1.
class AimAnglesViewModel : public ViewModel
{
public:
    enum class Axis
    {
        Pitch,
        Yaw
    };

    AimAnglesViewModel(const PlayerAimState& aim, Axis axis, RangeValue ruler);

    /// Where the player aims. After his shot they stay until he aims again.
    Observable<int> CurrentAngle;
    Observable<float> CurrentAngleNormalized;

    // Without values until there are such aims.
    ReadOnly<int> PreviousAngle, ReferenceAngle;
    ReadOnly<float> PreviousAngleNormalized, ReferenceAngleNormalized;

    Observable<bool> HasPreviousAngle{false}, HasReferenceAngle{false}, IsWithinReferenceRange{false};

private:
    void ShowCurrent();
    void CheckReference();

    float AngleOf(const VehicleAimAngles& angles) const { return axis == Axis::Pitch ? angles.Pitch : angles.Yaw; }

    ReadOnly<VehicleAimSnapshot> current;
    ReadOnly<PlayerAimReference> reference;
    ReadOnly<bool> isArmed, isAiming;
    Axis axis;
    RangeValue ruler;
    Subscription subscriptions[4];

    BOOST_DESCRIBE_CLASS(AimAnglesViewModel, (ViewModel),
                         (CurrentAngle, CurrentAngleNormalized, PreviousAngle, ReferenceAngle, PreviousAngleNormalized,
                          ReferenceAngleNormalized, HasPreviousAngle, HasReferenceAngle, IsWithinReferenceRange),
                         (), ())
};

} // namespace KV
