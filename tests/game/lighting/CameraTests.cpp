/*
 * Checks how far cameras see and how helpers change the settings of a single camera. Viewer
 * supplies a camera for CameraCullingSystem, which works out the far clip distance from the
 * camera's own value or a provider's, and also sets distances per layer. Other components reach
 * that system through the root container, so it has to be set before they are added. The last
 * tests draw real pictures, or prepare a texture, to see when a helper takes effect and when it
 * lets go.
 */
#include "engine/inject/Builder.h"
#include "engine/render/camera/VirtualCamera.h"
#include "game/common/WireboxProvider.h"
#include "game/core/scenes/GameCamera.h"
#include "game/lighting/cameras/CameraCullingSystem.h"
#include "game/lighting/cameras/CameraRenderTextureTarget.h"
#include "game/lighting/cameras/CameraShadowParametersOverride.h"
#include "game/lighting/cameras/FrameholdCameraDrawDistanceController.h"
#include "game/lighting/cameras/OverrideCameraFarClipDistanceBehaviour.h"
#include "tools/gallery/Stage.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// Says how far its scene reaches.
struct Reach : IFarClipDistanceProvider
{
    explicit Reach(float value) : Value(value) {}

    float FarClipDistance() const override { return Value; }

    float Value;
};

struct Viewer
{
    Viewer()
    {
        // Set before any culling system is initialized, since this 1000 is the distance it starts
        // from and later gives back.
        eye.Add<Camera>().FarClip = 1000;
        eye.Add<CameraBrain>();
        eye.Add<GameCamera>();
    }

    Application application;
    Scene scene = Scenes::Current().Active();
    SceneObject& eye = scene.Create("Camera");
    std::shared_ptr<CameraCullingConfig> config = std::make_shared<CameraCullingConfig>();
};

TEST(CameraCulling, KeepsTheDistanceWithinItsLimit)
{
    const struct
    {
        float Bias, Override; // 0: none
        bool IsOn;
        float Distance;
    } cases[] = {
        {1, 0, true, 1000},    {2, 0, true, 2000},       {9, 0, true, 5000},
        {1, 8000, true, 5000}, {0.5f, 8000, true, 4000}, {1, 200, false, 5000},
    };

    // The bias is applied before the limit of 5000: 9 × 1000 is cut to 5000, while 0.5 × 8000
    // gives 4000, where limiting first would give 2500. With the clipping plane off, the distance
    // is the limit itself, whatever the provider says.
    for (const auto& [bias, distance, isOn, expected] : cases)
    {
        Viewer viewer;
        viewer.config->FarClipBias = bias;
        // The system is handed a pointer to it, so it is declared first and outlives the system.
        const Reach reach(distance);
        CameraCullingSystem culling(viewer.config, *viewer.eye.Get<GameCamera>());
        culling.Initialize();
        if (distance > 0) culling.SetFarClipDistanceProvider(&reach);
        culling.EnableFarClippingPlane.Set(isOn);
        EXPECT_EQ(viewer.eye.Get<Camera>()->FarClip, expected) << bias << ", " << distance;
        culling.Dispose();
        EXPECT_EQ(viewer.eye.Get<Camera>()->FarClip, isOn ? 1000 : 5000);
    }
}

TEST(CameraCulling, CullsByLayerAsLongAsThatIsOn)
{
    Viewer viewer;
    viewer.config->UseCullingLayers = true;
    // Layer 5 is in both entries, and the later one wins with 90.
    viewer.config->Layers = {{LayerMask::Of({3, 5}), 70}, {LayerMask::Of({5}), 90}};
    CameraCullingSystem culling(viewer.config, *viewer.eye.Get<GameCamera>());
    culling.Initialize();
    // A reference into the camera, so the checks below read the values as they are after each
    // change.
    const std::array<float, 32>& distances = viewer.eye.Get<Camera>()->LayerCullDistances;
    EXPECT_EQ(distances[3], 70);
    EXPECT_EQ(distances[5], 90);
    CameraCullingConfig fewer;
    fewer.UseCullingLayers = true;
    culling.ApplyConfig(fewer);
    EXPECT_EQ(distances[3], 70) << "what isn't listed stays";
    culling.EnableCullingLayers.Set(false);
    EXPECT_EQ(distances, (std::array<float, 32>()));
}

TEST(CameraCulling, ReachesTheCamerasOfScenesAndHearsTheLastOfThem)
{
    Viewer viewer;
    Scope& services = viewer.application.Services().CreateChild([&](Builder& builder) {
        builder.Use(std::ref(*viewer.eye.Get<GameCamera>()));
        builder.Add<CameraCullingSystem>().With(viewer.config);
    });
    // The components below get no culling system passed to them; they can only find it through
    // this container.
    WireboxProvider::SetRootContainer(services);
    const auto& culling = services.Get<CameraCullingSystem>();
    VirtualCamera& view = viewer.scene.Create("View").Add<VirtualCamera>();
    view.Lens.FarClip = 7;
    view.Object().Add<FrameholdCameraDrawDistanceController>();
    EXPECT_EQ(view.Lens.FarClip, 1000);

    auto& first = viewer.scene.Create("Valley").Add<OverrideCameraFarClipDistanceBehaviour>();
    auto& second = viewer.scene.Create("Hill").Add<OverrideCameraFarClipDistanceBehaviour>();
    EXPECT_EQ(culling.FarClipDistanceProvider(), &second);
    // Switching off a provider that isn't the current one must not clear the current one. When the
    // second goes as well, nothing is left, as the first is already off.
    first.SetEnabled(false);
    EXPECT_EQ(culling.FarClipDistanceProvider(), &second);
    second.SetEnabled(false);
    EXPECT_EQ(culling.FarClipDistanceProvider(), nullptr);
}

TEST(CameraHelpers, GiveOneCameraShadowsOfItsOwn)
{
    Application application({{"display", "offscreen"}, {"size", "64x64"}});
    Gallery::Stage stage;
    PipelineSettings& settings = PipelineSettings::Current();
    settings.ShadowDistance = 100;
    Camera& other = stage.scene.Create("Other").Add<Camera>();
    other.Order = 1;
    auto& shadows = stage.camera.Object().Add<CameraShadowParametersOverride>();
    std::map<const Camera*, float> seen;
    bool isLeft = false;
    // Notes the shadow distance in force as each camera is drawn. The subscription is declared
    // after the things it captures, so it ends before they do.
    const Subscription watching = Camera::Drawing.Subscribe([&](const Camera& camera) {
        // Comes before the value is read, so the old distance has to be back at once and not only
        // after the picture.
        if (isLeft) shadows.SetEnabled(false);
        seen[&camera] = settings.ShadowDistance;
    });
    stage.Draw();
    EXPECT_EQ(seen[&stage.camera], 50);
    EXPECT_EQ(seen[&other], 100);
    isLeft = true;
    stage.Draw();
    EXPECT_EQ(seen[&stage.camera], 100) << "switched off in the middle of its picture";

    isLeft = false;
    // The override's 50 may shorten the distance but must not bring shadows back where the
    // settings have turned them off.
    settings.ShadowDistance = 0;
    shadows.SetEnabled(true);
    stage.Draw();
    EXPECT_EQ(seen[&stage.camera], 0) << "where there are no shadows, there are none";
}

TEST(CameraHelpers, ClearATextureBeforeItsFirstPicture)
{
    Application application({{"display", "offscreen"}, {"size", "64x64"}});
    Gallery::Stage stage;
    stage.camera.Target = std::make_shared<RenderTexture>("Studio", 32, 32, TextureFormat::Rgba16F);
    auto& target = stage.camera.Object().Add<CameraRenderTextureTarget>();
    // Nothing has been drawn yet, so the nonzero result comes from the component alone; once it is
    // off, Prepare returns zero again.
    EXPECT_NE(stage.camera.Target->Prepare(), 0u);
    target.SetEnabled(false);
    EXPECT_EQ(stage.camera.Target->Prepare(), 0u);
}

} // namespace
