/*
 * Checks the rules of the pool: which instance comes back, where it is placed, how preloading and
 * unloading count, and what outlives a level. Most tests take instances of one sleeping Shell
 * template, push them back and compare references to see whether an old or a new one is handed
 * out. Destroyed objects go at the next step of the application, so tests about them step it
 * before looking.
 */
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "game/common/CommonTypes.h"
#include "game/common/pooling/PoolTemplateSpawner.h"
#include "game/common/pooling/PoolableParticles.h"
#include "game/common/pooling/PoolingSystem.h"
#include "game/common/scenes/SceneUtils.h"

#include <gtest/gtest.h>

namespace KV
{

namespace
{

/// An instance with a will of its own.
class Shell : public PoolableBehaviour
{
public:
    // Set on the model or on an instance to make it push itself from within its own callbacks.
    bool PushesWhenOn = false, PushesWhenOff = false;
    int On = 0, Off = 0;

    void OnEnabled() override
    {
        // Counted before the push, which switches the object off again and so leads to OnDisabled
        // while this call is still running.
        On++;
        if (PushesWhenOn) PushToPool();
    }

    void OnDisabled() override
    {
        Off++;
        if (PushesWhenOff) PushToPool();
    }

    // Describes the flags, which tests set on the model for its instances, and leaves the counters
    // out.
    BOOST_DESCRIBE_CLASS(Shell, (PoolableBehaviour), (PushesWhenOn, PushesWhenOff), (), ())
};

class Pooling : public testing::Test
{
protected:
    Pooling()
    {
        RegisterCommonTypes(types);
        types.Add<ParticleSystem>();
        types.Add<Shell>();
        // Pooled instances get a scene that stays when levels are unloaded.
        PoolingSystem::SetRootScene(scenes.Permanent());
    }

    /// A sleeping object serves as a template.
    template <class T>
    Template<T> MakeTemplate()
    {
        SceneObject& object = scenes.Permanent().Create("Model");
        object.SetActive(false);
        // The scene owns the object, hence the empty owner. The template merely points at it.
        return Template<T>(std::shared_ptr<void>(), &object.Add<T>());
    }

    TypeRegistry types;
    Application application;
    Scenes& scenes = Scenes::Current();
    // Declared after `scenes`, which MakeTemplate uses. It is made before the constructor's body
    // runs.
    const Template<Shell> model = MakeTemplate<Shell>();
};

TEST_F(Pooling, TheLastOneComesBackFirstAndNobodyTwice)
{
    const Ref<Shell> a = PoolingSystem::Pool(model), b = PoolingSystem::Pool(model, {.Position = Vec3(1, 2, 3)});
    EXPECT_TRUE(a->IsActive() && b->IsActive());
    EXPECT_EQ(b->GetTransform().Position(), Vec3(1, 2, 3));
    a->PushToPool();
    b->PushToPool();
    // A second push of the same instance must be ignored. If it were stored twice, the Pool calls
    // below would hand out b two times before a.
    b->PushToPool();
    EXPECT_FALSE(b->IsActive());
    EXPECT_EQ(PoolingSystem::Pool(model), b);
    EXPECT_EQ(PoolingSystem::Pool(model->InstanceId()), a);
    EXPECT_FALSE(PoolingSystem::Pool(model->InstanceId())) << "by id, none is ever made";
    EXPECT_FALSE(PoolingSystem::Pool(Template<Shell>()));
    // Enabled once for each time it was taken, so the repeated push left no trace.
    EXPECT_EQ(b->On, 2);
}

TEST_F(Pooling, CallbacksMayPushToo)
{
    // Switching off happens inside PushToPool, so the push from OnDisabled arrives while the first
    // is still under way.
    model->PushesWhenOff = true;
    const Ref<Shell> a = PoolingSystem::Pool(model);
    a->PushToPool();
    EXPECT_EQ(a->Off, 1);
    EXPECT_EQ(PoolingSystem::Pool(model), a);
    // Taking again without a push in between shows how often the instance was stored: a second
    // entry would return a once more.
    EXPECT_NE(PoolingSystem::Pool(model), a) << "it lay in the pool once";

    // Now the push comes from OnEnabled, while Pool is still activating the instance. Pool returns
    // it all the same, but already switched off and back in the pool, which is why the next call
    // gets it again.
    a->PushesWhenOn = true;
    a->PushToPool();
    EXPECT_EQ(PoolingSystem::Pool(model), a);
    EXPECT_FALSE(a->IsActive()) << "it has gone back at once";
    EXPECT_EQ(PoolingSystem::Pool(model), a);
}

TEST_F(Pooling, NobodyGetsAnInstanceThatIsAboutToGo)
{
    // b lies below a and shares its fate, so after the Destroy neither may be handed out, though
    // both are in the pool and still exist.
    const Ref<Shell> a = PoolingSystem::Pool(model), b = PoolingSystem::Pool(model, {.Parent = &a->Object()});
    b->PushToPool();
    a->PushToPool();
    Destroy(a->Object());
    const Ref<Shell> c = PoolingSystem::Pool(model), d = PoolingSystem::Pool(model);
    // Carries out the destruction. Had c or d been one of the doomed instances, its reference
    // would be empty now.
    application.Step(0.1);
    EXPECT_TRUE(c && d);
}

TEST_F(Pooling, AnInstanceGoesWhereItIsWanted)
{
    const Scene level = scenes.Create("Canyon");
    SceneObject& tank = level.Create("Tank");
    tank.GetTransform().SetPosition({10, 0, 0});
    model->GetTransform().SetLocalPosition({0, 1, 0});

    const Ref<Shell> a = PoolingSystem::Pool(model, {.Parent = &tank});
    // Without a position in the request, the model's local offset of (0, 1, 0) is kept under the
    // tank at (10, 0, 0).
    EXPECT_EQ(a->GetTransform().Position(), Vec3(10, 1, 0));
    a->PushToPool();
    EXPECT_EQ(a->GetTransform().Parent(), &tank.GetTransform()) << "it stays until somebody needs it";
    // Taking it without a parent pulls it out from under the tank and into the scene asked for.
    PoolingSystem::Pool(model, {.Position = Vec3(4, 0, 0), .In = level});
    EXPECT_EQ(a->GetTransform().Parent(), nullptr);
    EXPECT_EQ(a->GetScene(), level);

    PoolTemplateSpawner& spawner = tank.Add<PoolTemplateSpawner>();
    spawner.Model = model;
    a->PushToPool();
    EXPECT_EQ(spawner.Spawn(), a);
    EXPECT_EQ(a->GetTransform().Parent(), &tank.GetTransform());
    // In world space the spawner gives its own position and no parent, so the result is (10, 0, 0)
    // and the model's offset of 1 is not added.
    spawner.WorldSpace = true;
    a->PushToPool();
    EXPECT_EQ(spawner.Spawn()->GetTransform().Position(), Vec3(10, 0, 0));
    EXPECT_EQ(a->GetTransform().Parent(), nullptr);
}

TEST_F(Pooling, PreloadingCountsWhatIsInUse)
{
    // Counts sleeping instances too, over all scenes, so it covers those in use and those in the
    // pool.
    const auto count = [&] {
        int sum = 0;
        for (const Scene& scene : scenes.All())
            sum += static_cast<int>(SceneUtils::GetAllComponents<Shell>(scene, Inactive::Include).size());
        return sum - 1; // the model
    };
    const Ref<Shell> a = PoolingSystem::Pool(model), b = PoolingSystem::Pool(model);
    PoolingSystem::Pool(model)->PushToPool();
    // The number is a total, not an addition: two in use and one idle make three, so two more are
    // created. Asking for 2 afterwards neither adds nor removes any.
    PoolingSystem::Preload(model, 5);
    EXPECT_EQ(count(), 5);
    PoolingSystem::Preload(model, 2);
    EXPECT_EQ(count(), 5);

    // Destroys the three idle ones. Those in use stay valid and can still be pushed and taken
    // again afterwards.
    PoolingSystem::Unload(model);
    application.Step(0.1);
    EXPECT_EQ(count(), 2) << "those in use";
    a->PushToPool();
    EXPECT_EQ(PoolingSystem::Pool(model), a);
    Destroy(a->Object());
    Destroy(b->Object());
    application.Step(0.1);
    // Instances that were destroyed while in use or in the pool no longer count, so a new one is
    // made.
    PoolingSystem::Preload(model, 1);
    EXPECT_EQ(count(), 1);
}

TEST_F(Pooling, LastingInstancesSurviveTheirLevel)
{
    const Template<Shell> local = MakeTemplate<Shell>();
    const Scene level = scenes.Create("Canyon");
    // Preloading into a level binds this pool to it, unlike the pool of `model`, whose instances
    // merely visit.
    PoolingSystem::Preload(local, 2, level);
    const Ref<Shell> top = PoolingSystem::Pool(model, {.In = level});
    const Ref<Shell> nested = PoolingSystem::Pool(model, {.Parent = &level.Create("Tank")});
    const Ref<Shell> bound = PoolingSystem::Pool(local, {.In = level});
    bound->PushToPool();
    nested->PushToPool();

    // Has to come before the unload: it brings `top`, a root of the level, to safety. `nested` was
    // pushed but still lies below the tank, so it goes down with the level, as does `bound`, whose
    // pool belongs there.
    PoolingSystem::PushAllRoots(level);
    (void)scenes.Unload(level);
    application.Step(0.1);
    EXPECT_TRUE(top);
    EXPECT_FALSE(nested || bound);
    // The one survivor is found in the pool, and the next call makes a new instance instead of
    // returning the dead one.
    EXPECT_EQ(PoolingSystem::Pool(model), top);
    EXPECT_NE(PoolingSystem::Pool(model), nested);
    EXPECT_TRUE(PoolingSystem::Pool(local)) << "from a new pool";
}

TEST_F(Pooling, AllBelowCanBePushedAtOnce)
{
    SceneObject& tank = scenes.Active().Create("Tank");
    const Ref<Shell> a = PoolingSystem::Pool(model, {.Parent = &tank});
    const Ref<Shell> b = PoolingSystem::Pool(model, {.Parent = &a->Object()});
    // Leaves a itself alone and pushes what is below it. With true, b is also moved out from under
    // the tank at once, where a plain push would have left it.
    PoolingSystem::PushAllChildren(*a, true);
    EXPECT_TRUE(a->IsActive());
    EXPECT_FALSE(b->IsActive() || b->GetTransform().IsBelow(tank.GetTransform()));
    PoolingSystem::PushAllChildren(tank.GetTransform());
    EXPECT_FALSE(a->IsActive());
}

class PooledParticles : public Pooling
{
protected:
    // The particle system goes onto the model, which already exists when this body runs. One burst
    // at the start and a lifetime of 1.2 s mean that an effect is over after about 1.2 s, though
    // its duration is 0.5 s.
    PooledParticles()
    {
        ParticleSystem& system = smoke->Object().Add<ParticleSystem>();
        system.Duration = 0.5f;
        system.Loop = false;
        system.RateOverTime = 0;
        system.Bursts = {{0, 5}};
        system.StartLifetime = 1.2f;
    }

    const Template<PoolableParticles> smoke = MakeTemplate<PoolableParticles>();
};

TEST_F(PooledParticles, ReturnWhenTheirParticlesHaveDied)
{
    const Ref<PoolableParticles> effect = PoolingSystem::Pool(smoke), kept = PoolingSystem::Pool(smoke);
    kept->AutoPushToPool = false;
    int steps = 0;
    // The limit of 100 steps keeps the loop finite if the effect never returns.
    for (; effect->IsActive() && steps < 100; steps++)
        application.Step(0.1);
    // 1.2 s of life take 12 steps of 0.1 s; up to three more are allowed for noticing the end.
    EXPECT_GE(steps, 12);
    EXPECT_LE(steps, 15);
    EXPECT_TRUE(kept->IsActive());
    EXPECT_EQ(PoolingSystem::Pool(smoke), effect);
    EXPECT_NE(PoolingSystem::Pool(smoke), effect) << "it was pushed once";
}

TEST_F(PooledParticles, ThousandsOfEffectsNeedFewObjects)
{
    // Creates an object to read the latest instance id, as the difference between two ids shows
    // how many were given out in between. The probe can still be read after Destroy, because it
    // goes at the next step.
    const auto lastId = [&] {
        SceneObject& probe = scenes.Active().Create("Probe");
        Destroy(probe);
        return probe.InstanceId();
    };
    const auto explode = [&](int times) {
        for (int i = 0; i < times; i++)
        {
            for (int effect = 0; effect < 10; effect++)
                PoolingSystem::Pool(smoke, {.Position = Vec3(static_cast<float>(i), 0, 0)});
            application.Step(0.1);
        }
    };
    // Two seconds, longer than the 1.2 s an effect lives, so the pool has reached its full size
    // before the count begins.
    explode(20);
    const int before = lastId();
    explode(1000);
    // Ten thousand further effects must all come from the pool. The margin below 10 leaves room
    // for the ids used by the second probe.
    EXPECT_LT(lastId() - before, 10) << "the probe alone";
}

} // namespace

} // namespace KV
