#pragma once

#include "engine/core/Observable.h"
#include "engine/core/Ref.h"
#include "engine/inject/Roles.h"
#include "game/lighting/cameras/CameraCullingConfig.h"

#include <array>
#include <memory>
#include <vector>

namespace Engine
{
class Camera;
class VirtualCamera;
} // namespace Engine

namespace KV
{

class GameCamera;

/// A scene that is seen from nearer or farther than others.
class IFarClipDistanceProvider
{
public:
    virtual ~IFarClipDistanceProvider() = default;
    virtual float FarClipDistance() const = 0;
};

/// Keeps how far the game's camera sees, as a whole and by layers. Virtual cameras that are registered see equally far,
/// so that the distance stays when the view changes.
class CameraCullingSystem : public IInitializable, public IDisposable
{
public:
    CameraCullingSystem(std::shared_ptr<CameraCullingConfig> config, const GameCamera& gameCamera);

    const std::shared_ptr<CameraCullingConfig>& Config() const { return config; }

    void SetConfig(std::shared_ptr<CameraCullingConfig> value);

    /// Without keeping it. The greatest distance stays that of the kept one.
    void ApplyConfig(const CameraCullingConfig& other);

    void Refresh() { ApplyConfig(*config); }

    /// Who says how far the present scene reaches; null when the camera itself does.
    const IFarClipDistanceProvider* FarClipDistanceProvider() const { return provider; }

    void SetFarClipDistanceProvider(const IFarClipDistanceProvider* value);

    float FarClippingPlane() const { return farClippingPlane; }

    void SetFarClippingPlane(float value);

    void RegisterVirtualCamera(VirtualCamera& virtualCamera);
    void UnregisterVirtualCamera(const VirtualCamera& virtualCamera);

    // Switches for developers.
    Observable<bool> EnableCullingLayers{true}, EnableFarClippingPlane{true};

    void Initialize() override;

    /// The camera sees as far as it did before, and all layers equally far.
    void Dispose() override;

private:
    void ApplyFarClipDistance(const CameraCullingConfig* from);
    void ApplyLayers(const CameraCullingConfig* from);

    const Ref<Camera> camera;
    const float defaultDistance;
    std::shared_ptr<CameraCullingConfig> config;
    const IFarClipDistanceProvider* provider = nullptr;
    float farClippingPlane = 0;
    std::array<float, 32> layerDistances{};
    std::vector<Ref<VirtualCamera>> virtualCameras;
    Subscription layerSwitch, distanceSwitch;
};

} // namespace KV
