#pragma once

#include "engine/core/Math.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/combat/entities/GameEntityConfig.h"

namespace KV
{

/// From where a vehicle slides in.
enum class HangarPreviewDirection
{
    None, // it stands there at once
    Previous,
    Next
};
BOOST_DESCRIBE_ENUM(HangarPreviewDirection, None, Previous, Next)

struct HangarPreviewRequest
{
    std::shared_ptr<VehicleConfig> Vehicle;
    HangarPreviewDirection Direction = HangarPreviewDirection::None;

    bool operator==(const HangarPreviewRequest&) const = default;
};
BOOST_DESCRIBE_STRUCT(HangarPreviewRequest, (), (Vehicle, Direction))

/// What the hangar's stage shows. Windows write it, the scene follows it, whether or not it is awake.
class HangarSceneViewModel : public ViewModel
{
public:
    Observable<HangarPreviewRequest> Preview{HangarPreviewRequest()};
    Observable<Quaternion> PreviewRotation{Quaternion()};
    Observable<bool> IsLocked{false}; // the player doesn't own the vehicle
    Observable<bool> IsRepairing{false};

    ObservableEvent<> PreviewShown; // another vehicle is there
    ObservableEvent<> PlayUpgradeAnimation, PlayPurchaseAnimation, PlayTankLevelUpgradeAnimation, PlayRepairAnimation;

    /// It shows its front first.
    void SetPreview(std::shared_ptr<VehicleConfig> vehicle, HangarPreviewDirection direction)
    {
        Preview.Set({std::move(vehicle), direction});
        PreviewRotation.Set(Quaternion());
    }

    BOOST_DESCRIBE_CLASS(HangarSceneViewModel, (ViewModel),
                         (Preview, PreviewRotation, IsLocked, IsRepairing, PreviewShown, PlayUpgradeAnimation,
                          PlayPurchaseAnimation, PlayTankLevelUpgradeAnimation, PlayRepairAnimation),
                         (), ())
};

} // namespace KV
