/*
 * Plays one small program through: a scene is loaded from files, stepped, changed, parked and
 * unloaded, with a leak check around it. The vane holds a shared asset and no copy of its
 * strength, so a number written to that asset turns the vane at its next update. The angle
 * therefore works as a counter that tells which steps ran and with what strength. The inner block
 * ends before the last count, so the application, the registry and the assets have been torn down
 * by then.
 */
#include "engine/data/Assets.h"
#include "engine/data/Json.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"

#include <filesystem>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class WindConfig : public Asset
{
public:
    float Strength = 0;

    BOOST_DESCRIBE_CLASS(WindConfig, (Asset), (Strength), (), ())
};

struct RemoteWind
{
    std::optional<float> Strength;
};

BOOST_DESCRIBE_STRUCT(RemoteWind, (), (Strength))

/// Turns with the wind, and raises the alarm in a storm.
class Vane : public Component
{
public:
    std::shared_ptr<WindConfig> Wind;
    AuthoredEvent OnStorm;

    void Update() override
    {
        angle += Wind->Strength;
        GetTransform().SetLocalRotation(AngleAxis(angle, Axis::Up));
        // Raised again on each update while the strength stays above 50; exactly 50 is still
        // quiet.
        if (Wind->Strength > 50) OnStorm.Raise();
    }

    float Angle() const { return angle; }

private:
    float angle = 0;

    BOOST_DESCRIBE_CLASS(Vane, (Component), (Wind, OnStorm), (), ())
};

/// A small program from its first line to its last.
TEST(SampleTests, AStormComesAndGoesAndLeavesNothingBehind)
{
    const int before = Living::Count();
    {
        Application application;
        TypeRegistry types;
        RegisterSceneTypes(types);
        types.Add<WindConfig>();
        types.Add<Vane>();
        Assets assets(types, {std::filesystem::path("tests/engine/scene/Weather")});
        Scenes& scenes = Scenes::Current();
        application.Finish(scenes.LoadAdditive("Hill")->Done());
        application.Finish(scenes.Unload(scenes.Find("Hill")));
        // The first round may leave assets loaded, so this count and not the first one is the
        // ceiling for the second round.
        const int withAssets = Living::Count();

        application.Finish(scenes.LoadAdditive("Hill")->Done());
        const Scene hill = scenes.Find("Hill");
        const Ref<Vane> vane = hill.Roots().at(0)->Get<Vane>();
        const SceneObject& siren = vane->GetTransform().Find("Siren")->Object();
        application.Step(0.02);
        EXPECT_EQ(vane->Angle(), 10);
        EXPECT_FALSE(siren.IsActive());

        const auto document = ReadJson<RemoteWind>(R"({ "Strength": 60 })", Json::Tagged);
        assets.Load<WindConfig>("Wind")->Strength = *document.Strength;
        // The angle goes from 10 to 10 + 60 = 70, and 60 > 50 raises the event that switches the
        // siren on.
        application.Step(0.02);
        EXPECT_EQ(vane->Angle(), 70);
        EXPECT_TRUE(siren.IsActive());

        SceneObject& container = hill.Create("Parked");
        container.SetActive(false);
        const Vec3 position = vane->GetTransform().Position();
        vane->GetTransform().SetParent(&container.GetTransform());
        application.Step(0.02);
        EXPECT_EQ(vane->Angle(), 70);
        vane->GetTransform().SetParent(nullptr);
        // The container is a root too, so the vane has to ask for index 0 to stand first again.
        vane->GetTransform().SetSiblingIndex(0);
        EXPECT_EQ(vane->GetTransform().Position(), position);
        EXPECT_EQ(hill.Roots().at(0), &vane->Object());
        // Below the inactive container the angle stood still at 70; one update now makes it 130.
        application.Step(0.02);
        EXPECT_EQ(vane->Angle(), 130);

        application.Finish(scenes.Unload(hill));
        EXPECT_FALSE(vane);
        EXPECT_LE(Living::Count(), withAssets); // the second load has let go of what only the first one needed
    }
    EXPECT_EQ(Living::Count(), before);
}

} // namespace
