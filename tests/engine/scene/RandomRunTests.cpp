/*
 * Makes random changes to a scene tree from within the callbacks of its own components, and checks
 * that each component still gets its callbacks in a valid order. World holds the dice, the objects
 * and the counters; Meddler checks its own state in each callback and may then call World::Meddle,
 * whose change sets off further callbacks. Depth and Births keep this from growing without end.
 * The seed is fixed, so the dice give the same sequence in each run.
 */
#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"

#include <gtest/gtest.h>
#include <random>

using namespace Engine;

namespace
{

class Meddler;

/// What the run knows about all of its objects, and the dice.
struct World
{
    std::mt19937 Dice{7};
    std::vector<Ref<SceneObject>> Objects;
    int Births = 0; // that are left for this frame
    // How many calls of Meddle are nested at the moment. Act starts no new one at 4.
    int Depth = 0;
    int Enabled = 0, Alive = 0, Calls = 0;

    // Gives 0 to sides - 1; sides must be above 0.
    int Roll(int sides) { return static_cast<int>(Dice() % sides); }

    SceneObject* Pick()
    {
        // References to destroyed objects go first, so the result is alive, and null only if no
        // object is left.
        std::erase_if(Objects, [](const auto& object) { return !object; });
        return Objects.empty() ? nullptr : Objects[Roll(static_cast<int>(Objects.size()))].Get();
    }

    void Meddle();
};

// Global because components are made by Add without arguments. It must be set before the first
// Meddler exists.
World* world;

/// Checks the order of its own callbacks, and does something unexpected to the tree in each of them.
class Meddler : public Component
{
public:
    // Counted down in OnDestroyed and not in the destructor, so a total of 0 proves that the
    // callback came for each one.
    Meddler() { world->Alive++; }

    ~Meddler() override { EXPECT_TRUE(isOver); }

    void OnCreated() override
    {
        // The flags change before Act, as that may set off the next callback of this same
        // component.
        EXPECT_FALSE(std::exchange(isCreated, true) || isEnabled || isOver);
        Act();
    }

    void OnEnabled() override
    {
        EXPECT_TRUE(isCreated && !std::exchange(isEnabled, true) && !isOver && IsActive());
        world->Enabled++;
        Act();
    }

    void OnDisabled() override
    {
        // The component must already count as inactive when it hears of it, just as it must count
        // as active in OnEnabled.
        EXPECT_TRUE(std::exchange(isEnabled, false) && !isOver && !IsActive());
        world->Enabled--;
        Act();
    }

    void Start() override
    {
        // The flag is never taken back, so Start may come once in a lifetime, even if the
        // component is switched off and on again.
        EXPECT_TRUE(isEnabled && !std::exchange(isStarted, true));
        Act();
    }

    void FixedUpdate() override { Work(); }

    void Update() override { Work(); }

    void LateUpdate() override { Work(); }

    void OnParentChanged() override
    {
        EXPECT_TRUE(isEnabled);
        Act();
    }

    void OnDestroyed() override
    {
        EXPECT_FALSE(isEnabled || std::exchange(isOver, true));
        world->Alive--;
        Act();
    }

private:
    void Work()
    {
        EXPECT_TRUE(isEnabled && isStarted && IsActive());
        // One update in eight acts, so most leave the tree as it is.
        if (world->Roll(8) == 0) Act();
    }

    static void Act()
    {
        world->Calls++;
        // Comes last in each callback, as the change may hit the very component that called.
        if (world->Depth < 4) world->Meddle();
    }

    bool isCreated = false, isEnabled = false, isStarted = false, isOver = false;
};

void World::Meddle()
{
    Depth++;
    SceneObject* object = Pick();
    // Nothing happens between the two picks, so this is null only if object is. Both may be the
    // same.
    SceneObject* other = Pick();
    const Scene scene = Scenes::Current().Active();
    // Without an object only 0 and 1 can be rolled, as the other cases use it unchecked.
    switch (Roll(object ? 10 : 2))
    {
    case 0:
    case 1:
        // Births are spent only below 300 objects. The count may fall below 0, and each frame sets
        // it back to 20.
        if (Objects.size() < 300 && Births-- > 0)
        {
            SceneObject& made = object && Roll(3) ? scene.Create("child", *object) : scene.Create("root");
            // Listed before it gets its components, so that their first callbacks can already pick
            // it.
            Objects.push_back(made);
            made.Add<Meddler>();
            if (Roll(2)) made.Add<Meddler>();
        }
        break;
    case 2:
    case 3:
        object->SetActive(!object->IsSwitchedOn());
        break;
    case 4:
        if (Meddler* meddler = object->Get<Meddler>()) meddler->SetEnabled(!meddler->IsEnabled());
        break;
    case 5:
    case 6:
        try
        {
            object->GetTransform().SetParent(Roll(3) ? &other->GetTransform() : nullptr);
        }
        catch (const Error&) // below itself, or out of a tree that is ending
        {}
        break;
    case 7:
        // The index may lie beyond the number of siblings.
        object->GetTransform().SetSiblingIndex(Roll(5));
        break;
    case 8:
        Destroy(*object);
        break;
    case 9:
        if (Meddler* meddler = object->Get<Meddler>()) Destroy(*meddler);
        break;
    }
    Depth--;
}

TEST(RandomRunTests, CallbacksMayDoAnythingToTheTree)
{
    World all;
    world = &all;
    {
        // Lives in an inner block, so it ends before World, which the last callbacks still use.
        Application application;
        for (int frame = 0; frame < 5000; frame++)
        {
            // Nothing waits for the unloading: this frame still meddles and steps, and the next
            // one creates a new level. That makes ten levels in 5000 frames.
            if (frame % 500 == 499) Forget(Scenes::Current().Unload(Scenes::Current().Active()));
            if (frame % 500 == 0) Scenes::Current().SetActive(Scenes::Current().Create("Level"));
            all.Births = 20;
            all.Meddle();
            application.Step(0.02);
        }
        // Guards against a run that passes because hardly anything happened.
        EXPECT_GT(all.Calls, 10000);
    }
    // Checked after the application is gone, when each OnEnabled must have had its OnDisabled.
    EXPECT_EQ(all.Enabled, 0);
    EXPECT_EQ(all.Alive, 0);
}

} // namespace
