/*
 * Works out one far distance and an array of distances by layer, and writes them to the game's
 * camera. The far distance comes from the provider or the camera's first value, is scaled by the
 * config's bias and capped by its maximum; registered virtual cameras receive it as well. A new
 * config or a flipped switch applies both parts again, a new provider just the far distance.
 */
#include "game/lighting/cameras/CameraCullingSystem.h"

#include "engine/render/camera/Camera.h"
#include "engine/render/camera/VirtualCamera.h"
#include "game/core/scenes/GameCamera.h"

#include <algorithm>

namespace KV
{

// The camera's own distance is read before SetConfig overwrites it, and serves as the base
// whenever there is no provider.
CameraCullingSystem::CameraCullingSystem(std::shared_ptr<CameraCullingConfig> config, const GameCamera& gameCamera)
    : camera(gameCamera.Camera()), defaultDistance(camera->FarClip)
{
    SetConfig(std::move(config));
}

void CameraCullingSystem::Initialize()
{
    layerSwitch = EnableCullingLayers.Subscribe([this](bool) { Refresh(); });
    distanceSwitch = EnableFarClippingPlane.Subscribe([this](bool) { Refresh(); });
}

void CameraCullingSystem::Dispose()
{
    layerSwitch.Reset();
    distanceSwitch.Reset();
    // Cleared directly, since the far distance is worked out again below anyway, with a bias of 1.
    provider = nullptr;
    ApplyLayers(nullptr);
    ApplyFarClipDistance(nullptr);
}

void CameraCullingSystem::SetConfig(std::shared_ptr<CameraCullingConfig> value)
{
    config = std::move(value);
    Refresh();
}

void CameraCullingSystem::ApplyConfig(const CameraCullingConfig& other)
{
    ApplyFarClipDistance(&other);
    ApplyLayers(&other);
}

void CameraCullingSystem::SetFarClipDistanceProvider(const IFarClipDistanceProvider* value)
{
    // Held as a plain pointer, so a provider has to be withdrawn before it is destroyed.
    provider = value;
    ApplyFarClipDistance(config.get());
}

void CameraCullingSystem::ApplyFarClipDistance(const CameraCullingConfig* from)
{
    // The cap is read from the kept config even if another or none is passed, so the kept one must
    // not be null.
    const float most = config->MaxFarClipDistance;
    const float base = provider ? provider->FarClipDistance() : defaultDistance;
    const float bias = from ? from->FarClipBias : 1;
    // With a base of 1000 and a cap of 5000, a bias of 0.5 gives 500 and a bias of 6 gives 5000.
    // With the switch off the cap itself is used.
    SetFarClippingPlane(EnableFarClippingPlane.Value() ? std::min(most, base * bias) : most);
}

void CameraCullingSystem::SetFarClippingPlane(float value)
{
    // Remembered even without a camera, because virtual cameras that register later start with it.
    farClippingPlane = value;
    if (camera) camera->FarClip = value;
    for (const Ref<VirtualCamera>& virtualCamera : virtualCameras)
        if (virtualCamera) virtualCamera->Lens.FarClip = value;
}

/// Layers that are no longer listed keep what they had.
void CameraCullingSystem::ApplyLayers(const CameraCullingConfig* from)
{
    if (!camera) return;
    if (!from || !from->UseCullingLayers || !EnableCullingLayers.Value())
        layerDistances = {};
    else
        for (const LayerCullingData& data : from->Layers)
            for (int layer = 0; layer < static_cast<int>(layerDistances.size()); layer++)
                if (data.Layers.Contains(layer)) layerDistances[static_cast<std::size_t>(layer)] = data.Distance;
    camera->LayerCullDistances = layerDistances;
}

void CameraCullingSystem::RegisterVirtualCamera(VirtualCamera& virtualCamera)
{
    // References to destroyed cameras are dropped here, which keeps the list from growing over
    // many scenes.
    std::erase_if(virtualCameras, [](const Ref<VirtualCamera>& known) { return !known; });
    if (std::ranges::find(virtualCameras, Ref(virtualCamera)) != virtualCameras.end()) return;
    virtualCamera.Lens.FarClip = farClippingPlane;
    virtualCameras.emplace_back(virtualCamera);
}

void CameraCullingSystem::UnregisterVirtualCamera(const VirtualCamera& virtualCamera)
{
    std::erase_if(virtualCameras, [&](const Ref<VirtualCamera>& known) { return known.Get() == &virtualCamera; });
}

} // namespace KV
