/*
 * Keeps the requested vehicle standing below `previewParent` and swaps it when the view model
 * names another. Show ends the running switch and starts a new one, which builds its copy hidden,
 * makes it `current` and moves the former one to `outgoing` until it has slid away. All switches
 * share these fields, so after each wait the token decides whether a switch may still touch them.
 */
#include "game/hangar/stage/HangarVehiclePreviewer.h"

#include "engine/async/Combine.h"
#include "engine/scene/Transform.h"

namespace KV
{

void HangarVehiclePreviewer::Construct(HangarSceneViewModel& viewModel, HangarPreviewFactory& factory)
{
    stage = viewModel;
    previews = factory;
}

void HangarVehiclePreviewer::OnEnabled()
{
    subscriptions.push_back(stage->Preview.Subscribe([this](const HangarPreviewRequest& request) { Show(request); }));
    subscriptions.push_back(stage->PreviewRotation.Subscribe([this] { Turn(); }));
    // What was requested while this was disabled is caught up with here.
    Show(stage->Preview.Value());
}

void HangarVehiclePreviewer::OnDisabled()
{
    subscriptions.clear();
    StopSwitching();
    Destroy(std::exchange(current, {}));
}

void HangarVehiclePreviewer::Show(const HangarPreviewRequest& request)
{
    StopSwitching();
    // Without a vehicle only the running switch ends; what stands there stays.
    if (request.Vehicle) Forget(SwitchAsync(request, switching.emplace().GetToken()), this);
}

Task<> HangarVehiclePreviewer::SwitchAsync(HangarPreviewRequest request, Token token)
{
    isLoading = true;
    const Ref<SceneObject> arriving = GetScene().Create("Preview", previewParent->Object());
    arriving->SetActive(false);
    const Ref<SceneObject> vehicle = co_await previews->CreateAsync(request.Vehicle, arriving, token);
    // A cancelled switch leaves the flag alone, as it may already belong to the next one.
    if (!token.IsCancelled()) isLoading = false;
    if (!vehicle || token.IsCancelled())
    {
        Destroy(arriving);
        co_return;
    }
    outgoing = std::exchange(current, arriving);
    Turn();
    arriving->SetActive(true);
    stage->PreviewShown.Raise();
    // Listeners of PreviewShown may ask for another vehicle at once, so the token is looked at
    // again.
    if (outgoing && request.Direction != HangarPreviewDirection::None && !token.IsCancelled())
        co_await UnlessCancelled(SlideAsync(request.Direction, token));
    // When cancelled, StopSwitching has already cleared `outgoing`, and what is in it now would
    // belong to a newer switch.
    if (!token.IsCancelled()) Destroy(std::exchange(outgoing, {}));
}

/// The old one leaves from where it stands, perhaps still on its way in.
Task<> HangarVehiclePreviewer::SlideAsync(HangarPreviewDirection direction, Token token)
{
    // With an offset of 4, Next brings the new one from x = 4 to 0 and sends the old one to -4; at
    // a share of 0.5 they are at 2 and, from 0, at -2. Previous mirrors this.
    const Vec3 beside{direction == HangarPreviewDirection::Next ? tweenOffset : -tweenOffset, 0, 0};
    const Vec3 start = outgoing->GetTransform().LocalPosition();
    const Tween sliding = Animate(0.f, 1.f, tweenDuration,
                                  [this, beside, start](float share) {
                                      current->GetTransform().SetLocalPosition(Lerp(beside, Vec3(), share));
                                      outgoing->GetTransform().SetLocalPosition(Lerp(start, -beside, share));
                                  },
                                  {.Easing = ease});
    co_await sliding.Wait(token);
}

/// The fingers belong to the next one as soon as that is asked for.
void HangarVehiclePreviewer::Turn()
{
    if (current && !isLoading)
        current->GetTransform().SetLocalRotation(stage->PreviewRotation.Value() * initialRotation);
}

void HangarVehiclePreviewer::StopSwitching()
{
    switching.reset();
    isLoading = false;
    Destroy(std::exchange(outgoing, {}));
}

void HangarVehiclePreviewer::Mark(Marks<HangarVehiclePreviewer>& marks)
{
    marks[&HangarVehiclePreviewer::previewParent].Required();
    marks[&HangarVehiclePreviewer::tweenDuration].AtLeast(0);
}

} // namespace KV
