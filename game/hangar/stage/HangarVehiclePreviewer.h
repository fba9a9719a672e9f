#pragma once

#include "engine/async/Tween.h"
#include "game/hangar/stage/HangarPreviewFactory.h"
#include "game/hangar/stage/HangarSceneViewModel.h"

namespace KV
{

/// Lets the vehicle that the stage's view model asks for stand below `previewParent`. Another one slides in beside it,
/// and it stays until that is there. While the scene sleeps there is none.
class HangarVehiclePreviewer : public Component
{
public:
    void Construct(HangarSceneViewModel& viewModel, HangarPreviewFactory& previews);

    void OnEnabled() override;
    void OnDisabled() override;

    /// The one that was asked for isn't there yet.
    bool IsLoading() const { return isLoading; }

    static void Mark(Marks<HangarVehiclePreviewer>& marks);

private:
    void Show(const HangarPreviewRequest& request);
    Task<> SwitchAsync(HangarPreviewRequest request, Token token);
    Task<> SlideAsync(HangarPreviewDirection direction, Token token);
    void Turn();
    void StopSwitching();

    Ref<Transform> previewParent;
    Quaternion initialRotation;
    float tweenDuration = 0.3f; // seconds
    float tweenOffset = 4;      // along the parent's x axis
    Ease ease = Ease::InOutExpo;

    Ref<HangarSceneViewModel> stage;
    Ref<HangarPreviewFactory> previews;
    std::vector<Subscription> subscriptions;
    std::optional<CancellationScope> switching;
    Ref<SceneObject> current, outgoing;
    bool isLoading = false;

    BOOST_DESCRIBE_CLASS(HangarVehiclePreviewer, (Component), (), (),
                         (previewParent, initialRotation, tweenDuration, tweenOffset, ease))
};

} // namespace KV
