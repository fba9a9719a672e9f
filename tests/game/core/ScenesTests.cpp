/*
 * Checks that a scene can be parked and woken again without losing the poses, order or switches of
 * its objects. Parking gathers the top objects under one sleeping SceneRoot, and waking puts them
 * back and runs the activation handlers one after another. The tests compare two views: the
 * scene's own list of roots, which shows the wrapper, and SceneUtils::GetRoots, which looks
 * through it.
 */
#include "engine/async/Waits.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "game/common/CommonTypes.h"
#include "game/common/pooling/PoolingSystem.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/scenes/ScenesManager.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

class ParkedScenes : public testing::Test
{
protected:
    ParkedScenes()
    {
        RegisterCommonTypes(types);
        // A position and rotation that aren't round numbers, so that recomputing them while moving
        // objects between parents would be likely to show in the exact comparisons.
        for (const char* name : {"Ground", "House", "Lamp", "Tree"})
            level.Create(name).GetTransform().SetPose({0.1f, 2, 3.3f}, AngleAxis(33, Axis::Up));
        // One object is switched off by itself, to prove that waking the scene doesn't switch
        // everything on.
        At("Lamp").SetActive(false);
    }

    // Finds top objects in parked scenes too, because GetRoots sees past the wrapper. An unknown
    // name throws, which fails the test instead of returning a bad reference.
    SceneObject& At(const std::string& name) const
    {
        for (SceneObject* root : SceneUtils::GetRoots(level))
            if (root->Name() == name) return *root;
        throw std::logic_error(name);
    }

    /// The top objects as the scene itself lists them; those in brackets sleep.
    std::string Describe() const
    {
        std::string text;
        for (const SceneObject* root : level.Roots())
            text += (root->IsActive() ? root->Name() : "(" + root->Name() + ")") + " ";
        return text;
    }

    void Wake()
    {
        application.Finish(manager->ActivateSceneAsync(level));
        application.Step(0.1);
    }

    TypeRegistry types;
    Application application;
    Scene level = Scenes::Current().Create("Level");
    std::shared_ptr<ScenesManager> manager = std::make_shared<ScenesManager>();
};

TEST_F(ParkedScenes, ComeBackAsTheyWere)
{
    const Vec3 position = At("House").GetTransform().Position();
    const Quaternion rotation = At("House").GetTransform().Rotation();
    manager->DeactivateScene(level);
    // Parking twice must not wrap the wrapper: the scene still has a single SceneRoot, and one
    // wake restores it.
    manager->DeactivateScene(level);
    EXPECT_FALSE(manager->IsSceneActive(level));
    EXPECT_EQ(Describe(), "(SceneRoot) ");
    EXPECT_EQ(SceneUtils::GetRoots(level).size(), 4u);
    // The object's own switch stays on; it sleeps only because its parent does.
    EXPECT_TRUE(At("House").IsSwitchedOn());

    Wake();
    EXPECT_TRUE(manager->IsSceneActive(level));
    EXPECT_EQ(Scenes::Current().Active(), level);
    EXPECT_EQ(Describe(), "Ground House (Lamp) Tree ");
    EXPECT_EQ(At("House").GetTransform().Position(), position);
    EXPECT_EQ(At("House").GetTransform().Rotation(), rotation);
}

TEST_F(ParkedScenes, KeepTheirOrderWhateverHappensMeanwhile)
{
    manager->DeactivateScene(level);
    // The parent of Tree is the wrapper here, so this object joins the parked ones, while the next
    // stays beside the wrapper.
    level.Create("Inside").GetTransform().SetParent(At("Tree").GetTransform().Parent());
    level.Create("Beside");
    Destroy(At("Ground"));
    application.Step(0.1);
    EXPECT_EQ(Describe(), "(SceneRoot) Beside ");

    Wake();
    // Beside was a root all along and comes first. The parked objects follow in their old order
    // without the destroyed Ground, and Inside, added last, closes the list.
    EXPECT_EQ(Describe(), "Beside House (Lamp) Tree Inside ");
}

TEST_F(ParkedScenes, ArePreparedByOneAfterAnother)
{
    std::string story;
    const auto prepare = [diary = &story](std::string name) {
        return [diary, name](const Scene&, Token token) {
            // Taking the closure by value copies it into the coroutine's frame. Otherwise the
            // captures would be gone once this temporary lambda is destroyed, while the coroutine
            // still needs them after its wait.
            return [diary, name, token](this auto) -> Task<> {
                *diary += name + " begins, ";
                // Suspends between the two entries, so handlers running side by side would show up
                // as interleaved text.
                co_await NextFrame(token);
                *diary += name + " ends, ";
            }();
        };
    };
    const Subscription first = manager->OnSceneActivated(prepare("light"));
    Subscription second = manager->OnSceneActivated(prepare("sound"));
    Wake();
    // Waking a scene that is already awake calls no handlers.
    EXPECT_EQ(story, "") << "it was awake";

    manager->DeactivateScene(level);
    Wake();
    EXPECT_EQ(story, "light begins, light ends, sound begins, sound ends, ");

    manager->DeactivateScene(level);
    CancellationSource source;
    const Task<> waking = manager->SetSceneActiveAsync(level, true, source.GetToken());
    source.Cancel();
    // Cancelling stops the preparation but not the waking: the scene is active already and stays
    // so.
    EXPECT_TRUE(waking.IsCancelled());
    EXPECT_TRUE(manager->IsSceneActive(level));
    // With a token cancelled beforehand, the call does nothing and the scene isn't parked.
    EXPECT_TRUE(manager->SetSceneActiveAsync(level, false, source.GetToken()).IsCancelled());
    EXPECT_TRUE(manager->IsSceneActive(level));

    // Drops what the cancelled waking may have written.
    story.clear();
    // Ending a subscription removes its handler, so only "light" runs from now on.
    second.Reset();
    manager->DeactivateScene(level);
    Wake();
    EXPECT_EQ(story, "light begins, light ends, ");
}

TEST_F(ParkedScenes, GiveBackPooledObjectsBeforeTheyAreUnloaded)
{
    // The model lives in the permanent scene and so survives the unloading of the level.
    SceneObject& object = Scenes::Current().Permanent().Create("Shell");
    object.SetActive(false);
    const Template<PoolableBehaviour> model(std::shared_ptr<void>(), &object.Add<PoolableBehaviour>());
    const Ref<PoolableBehaviour> shell = PoolingSystem::Pool(model, {.In = level});
    manager->DeactivateScene(level);

    // Has to come before the unload, which would destroy the pooled object along with the level.
    // It must also reach objects that are parked.
    PoolingSystem::PushAllRoots(level);
    application.Finish(Scenes::Current().Unload(level));
    // Getting the same object again proves that it went back to the pool and outlived the scene.
    EXPECT_EQ(PoolingSystem::Pool(model), shell);
}

} // namespace
