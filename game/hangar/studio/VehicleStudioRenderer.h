#pragma once

#include "engine/render/camera/Camera.h"
#include "game/core/scenes/ScenesManager.h"
#include "game/hangar/stage/HangarPreviewFactory.h"

namespace KV
{

class VehicleStudioConfig : public Asset
{
public:
    std::shared_ptr<RenderTexture> TextureTemplate; // all pictures have its format, and none of its size
    int MaxResolution = 1024;                       // pixels on a side

    static void Mark(Marks<VehicleStudioConfig>& marks);

private:
    BOOST_DESCRIBE_CLASS(VehicleStudioConfig, (Asset), (TextureTemplate, MaxResolution), (), ())
};

/// The studio's scene: a camera, and the place at which it looks.
class VehicleStudioScene : public Component
{
public:
    Ref<Engine::Camera> StudioCamera;
    Ref<SceneObject> VehicleRoot;

    static void Mark(Marks<VehicleStudioScene>& marks);

private:
    BOOST_DESCRIBE_CLASS(VehicleStudioScene, (Component), (StudioCamera, VehicleRoot), (), ())
};

/// Takes pictures of vehicles, one after another. The studio is loaded for the first one, and awake only while one is
/// taken.
///
///     picture = co_await studio.RenderAsync(vehicle, 30, 512, token);
class VehicleStudioRenderer : public Living, public IDisposable
{
public:
    static constexpr int MinResolution = 64;

    VehicleStudioRenderer(ScenesManager& scenes, HangarPreviewFactory& previews,
                          std::shared_ptr<VehicleStudioConfig> config)
        : scenes(scenes), previews(previews), config(std::move(config))
    {}

    /// A square one, of a vehicle that is turned by `yaw` degrees. Null when it was cancelled, and when it can't be
    /// taken; then the log says why.
    Task<std::shared_ptr<RenderTexture>> RenderAsync(std::shared_ptr<VehicleConfig> vehicle, float yaw, int size,
                                                     Token cancellation);

    void Dispose() override { lifetime.Cancel(); }

private:
    using Picture = std::shared_ptr<RenderTexture>;

    Task<Picture> TakePictureAsync(std::shared_ptr<VehicleConfig> vehicle, float yaw, int size, Token token);
    Task<bool> TryLoadStudioAsync();
    Picture Capture(int size) const;

    ScenesManager& scenes;
    HangarPreviewFactory& previews;
    std::shared_ptr<VehicleStudioConfig> config;
    CancellationScope lifetime;
    Ref<VehicleStudioScene> studio;
    bool isRendering = false;
};

} // namespace KV
