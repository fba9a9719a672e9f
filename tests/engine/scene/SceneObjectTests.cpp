/*
 * Checks the life of objects and components: the order of callbacks, lookup by type, world poses
 * under a new parent, and what is refused once an object is gone. The fixture gives each test a
 * fresh application with one scene, and Step advances it by 0.02. Destroy only marks an object; it
 * goes in the next step, after that step's updates. Tests therefore step before they look at what
 * is left.
 */
#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Transform.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class SceneObjectTests : public testing::Test
{
protected:
    // Has to stay the first member: the two below it ask Scenes::Current() as they are
    // initialized, and being destroyed in reverse order they go before the application does.
    Application application;
    Scenes& scenes = Scenes::Current();
    Scene scene = scenes.Create("Battlefield");

    void Step() { application.Step(0.02); }
};

/// Writes down each callback as "name.callback".
class Witness : public Component
{
public:
    // One list for all witnesses, so the calls on different objects stay in the order in which
    // they came. It outlives a test, and TakeDiary empties it.
    static inline std::vector<std::string> Everything;

    void OnCreated() override { Write("created"); }

    void OnEnabled() override { Write("enabled"); }

    void OnDisabled() override { Write("disabled"); }

    void Start() override { Write("start"); }

    void FixedUpdate() override { Write("fixed"); }

    void Update() override { Write("update"); }

    void LateUpdate() override { Write("late"); }

    void OnDestroyed() override { Write("destroyed"); }

private:
    void Write(const char* what) { Everything.push_back(Name() + "." + what); }
};

std::string TakeDiary()
{
    std::string all;
    // The exchange leaves an empty list behind, so each call returns only what came since the last
    // one.
    for (const std::string& line : std::exchange(Witness::Everything, {}))
        all += (all.empty() ? "" : " ") + line;
    return all;
}

TEST_F(SceneObjectTests, CallbacksComeInOrder)
{
    SceneObject& tank = scene.Create("tank");
    // Switched off before anything is added, which holds back the callbacks until the whole tree
    // stands.
    tank.SetActive(false);
    tank.Add<Witness>();
    SceneObject& turret = scene.Create("turret", tank);
    turret.Add<Witness>();
    EXPECT_EQ(TakeDiary(), "");

    // The whole tree is created before any of it is enabled, parents first, so OnEnabled may count
    // on the others having had OnCreated.
    tank.SetActive(true);
    EXPECT_EQ(TakeDiary(), "tank.created turret.created tank.enabled turret.enabled");

    // Start waits for the first step. Each phase then goes through both objects before the next
    // phase begins.
    Step();
    EXPECT_EQ(TakeDiary(), "tank.start turret.start tank.fixed turret.fixed tank.update turret.update tank.late "
                           "turret.late");

    // Disabled on its own account, the turret's witness takes no part when the tank is switched
    // off and on.
    turret.Get<Witness>()->SetEnabled(false);
    tank.SetActive(false);
    tank.SetActive(true);
    turret.Get<Witness>()->SetEnabled(true);
    EXPECT_EQ(TakeDiary(), "turret.disabled tank.disabled tank.enabled turret.enabled");

    const Ref<Witness> witness = turret.Get<Witness>();
    Destroy(tank);
    // Still valid after Destroy: the tank and turret get one more full round of updates in the
    // step before they are disabled and destroyed.
    EXPECT_TRUE(witness);
    Step();
    EXPECT_EQ(TakeDiary(), "tank.fixed turret.fixed tank.update turret.update tank.late turret.late tank.disabled "
                           "turret.disabled tank.destroyed turret.destroyed");
    EXPECT_FALSE(witness);
    EXPECT_TRUE(scene.Roots().empty());
}

class IArmour
{
public:
    virtual ~IArmour() = default;
    virtual int Thickness() const = 0;
};

// The interface comes first among the bases, so the component part usually lies at another
// address. A lookup has to convert the pointer properly, and the tests compare with the converted
// one.
class Plate : public IArmour, public Component
{
public:
    int Thickness() const override { return 7; }
};

TEST_F(SceneObjectTests, FindsByClassBaseAndInterface)
{
    SceneObject& tank = scene.Create("tank");
    Plate& plate = tank.Add<Plate>();
    // Builds tank, turret, gun from top to bottom. Get looks at the gun alone and finds no armour,
    // while GetInParents climbs two levels to the plate.
    SceneObject& gun = scene.Create("gun", scene.Create("turret", tank));

    EXPECT_EQ(tank.Get<Plate>(), &plate);
    EXPECT_EQ(gun.GetInParents<IArmour>(), static_cast<IArmour*>(&plate));
    EXPECT_EQ(gun.GetInParents<IArmour>()->Thickness(), 7);
    EXPECT_EQ(gun.Get<IArmour>(), nullptr);

    std::vector<Ref<Component>> all;
    tank.GetAllInChildren<Component>(all);
    EXPECT_EQ(all.size(), 4u); // three transforms and the plate

    // Switching off the tank takes the objects below it along, and the search skips inactive ones
    // unless it is told to include them.
    tank.SetActive(false);
    EXPECT_EQ(gun.GetInParents<IArmour>(), nullptr);
    EXPECT_EQ(gun.GetInParents<IArmour>(Inactive::Include), static_cast<IArmour*>(&plate));
}

TEST_F(SceneObjectTests, KeepsItsPlaceInTheWorldBelowAnotherParent)
{
    Transform& lift = scene.Create("lift").GetTransform();
    lift.SetPose({1, 2, 3}, FromEuler({0, 90, 0}));
    // A mirrored axis and, on the crate, an uneven scale make this the hard case: the new local
    // pose must still give the old world pose.
    lift.SetLocalScale({-2, 2, 2});
    Transform& crate = scene.Create("crate").GetTransform();
    crate.SetPose({5, 0, 0}, FromEuler({10, 20, 30}));
    crate.SetLocalScale({1, 2, 3});

    crate.SetParent(&lift);
    EXPECT_TRUE(Approximately(crate.Position(), Vec3(5, 0, 0)));
    EXPECT_NEAR(Angle(crate.Rotation(), FromEuler({10, 20, 30})), 0, 0.1);
    // The crate's version changes although only its parent is moved, so whoever keeps a world pose
    // can tell that it is out of date.
    const std::uint32_t version = crate.Version();
    lift.SetPosition({1, 3, 3});
    EXPECT_NE(crate.Version(), version);
    // The lift rose from y = 2 to y = 3, so the crate goes from 0 to 1 with it.
    EXPECT_TRUE(Approximately(crate.Position(), Vec3(5, 1, 0)));
    EXPECT_TRUE(Approximately(crate.ToLocalPoint(crate.ToWorldPoint({1, 2, 3})), Vec3(1, 2, 3)));
}

TEST_F(SceneObjectTests, NothingGoesBelowWhatIsGone)
{
    SceneObject& tank = scene.Create("tank");
    Transform& smoke = scene.Create("smoke").GetTransform();
    // Counted before the plate is added, so the plate comes and goes without showing in the
    // difference of 2.
    const int before = Living::Count();
    int refused = 0;
    const Subscription end = tank.Add<Plate>().DestroyToken().OnCancel([&] {
        // Adds 1 only if the tank is already inactive when the token is cancelled. A total of 1
        // thus proves both the state and that the callback ran just once, even over two steps.
        refused += !tank.IsActive();
        EXPECT_THROW(smoke.SetParent(&tank.GetTransform()), ObjectDisposedError);
        EXPECT_THROW(scene.Create("flames", tank), ObjectDisposedError);
        EXPECT_THROW(CopyObject(smoke.Object(), {.Parent = &tank}), ObjectDisposedError);
    });
    Destroy(tank);
    Step();
    Step();
    EXPECT_EQ(refused, 1);
    EXPECT_TRUE(smoke.Object().IsActive());
    EXPECT_EQ(Living::Count(), before - 2); // the tank and its transform

    application.Finish(scenes.Unload(scene));
    // The handle outlives its scene: creating through it throws, while Roots gives an empty list.
    EXPECT_THROW(scene.Create("flames"), ObjectDisposedError);
    EXPECT_EQ(scene.Roots().size(), 0u);
}

} // namespace
