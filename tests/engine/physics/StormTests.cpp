/*
 * Stresses the physics' enter and exit callbacks while objects change under them. In the first
 * test each dropped object carries a Watcher that books whom it has met and then calls back into
 * the test, which may move, switch, reparent or destroy an object in the middle of a physics step.
 * At the end the survivors are pulled apart, and none may still have another survivor on its
 * books. The second test sends one pooled Shell through a thousand lives and compares the order of
 * its callbacks, kept as text, with the same story each time.
 */
#include "engine/core/Random.h"
#include "engine/physics/Contact.h"
#include "engine/physics/Physics.h"
#include "tests/engine/physics/TestWorld.h"

#include <fmt/format.h>
#include <functional>
#include <gtest/gtest.h>
#include <map>
#include <set>

using namespace Engine;

namespace
{

/// Counts who it meets, and lets the test do anything from inside its callbacks.
struct Watcher : Component, IContactListener, ITriggerListener
{
    // Multisets keep an id twice when it was entered twice, so each enter needs an exit of its
    // own.
    std::multiset<int> Touched, Entered;
    std::function<void()> Disturb;

    static void Add(std::multiset<int>& others, const Collider& other) { others.insert(other.InstanceId()); }

    // Takes out one entry by its iterator; erasing by id would drop the duplicates too and hide a
    // missing exit. A failed ASSERT leaves the function, so end() is never erased.
    static void Remove(std::multiset<int>& others, const Collider& other)
    {
        const auto found = others.find(other.InstanceId());
        ASSERT_NE(found, others.end()) << "an exit without an enter";
        others.erase(found);
    }

    void OnContactEnter(const Contact& contact) override
    {
        // Booked before Disturb runs, because the disturbance may bring about the exit at once,
        // and that must find its entry.
        Add(Touched, contact.Other);
        if (Disturb) Disturb();
    }

    void OnContactExit(const Contact& contact) override { Remove(Touched, contact.Other); }

    void OnTriggerEnter(Collider& other) override
    {
        Add(Entered, other);
        if (Disturb) Disturb();
    }

    void OnTriggerExit(Collider& other) override { Remove(Entered, other); }

    /// Whoever comes back begins anew.
    void OnDisabled() override
    {
        Touched.clear();
        Entered.clear();
    }
};

TEST(PhysicsStorm, EveryEnterFindsItsExit)
{
    TestWorld world;
    // A fixed seed, so that a failure can be repeated.
    Random random(17);
    world.MakeBox({0, -1, 0}, {12, 2, 12});
    world.MakeBox({3, 1, 0}, {4, 3, 4}).SetTrigger(true);
    std::vector<Ref<SceneObject>> objects;
    SceneObject& fleet = world.Make({0, 0, 0});
    int disturbances = 0;
    // Each Watcher gets a copy of this function, but the copies share the test's locals by
    // reference.
    const auto disturb = [&] {
        if (objects.empty() || random.Value() > 0.3f) return;
        // Counted before the choice is checked, so picks that turn out to be gone count as well.
        disturbances++;
        const Ref<SceneObject> chosen = objects[static_cast<std::size_t>(random.Range(0, int(objects.size())))];
        // Objects destroyed during this frame stay in the list until the next frame clears it, so
        // a choice may be empty.
        if (!chosen) return;
        SceneObject& object = *chosen;
        Collider& collider = *object.Get<Collider>();
        RigidBody* body = object.Get<RigidBody>();
        const Vec3 place(8 * random.Value() - 4, 1 + 4 * random.Value(), 8 * random.Value() - 4);
        switch (random.Range(0, 9))
        {
        case 0:
            object.SetActive(!object.IsSwitchedOn());
            break;
        case 1:
            collider.SetTrigger(!collider.IsTrigger());
            break;
        case 2:
            collider.SetEnabled(!collider.IsEnabled());
            break;
        case 3:
            if (body) body->SetPose(place, {});
            break;
        case 4:
            object.GetTransform().SetPosition(place);
            break;
        case 5:
            if (body) body->SetKinematic(!body->IsKinematic());
            break;
        case 6:
            object.GetTransform().SetParent(object.Parent() ? nullptr : &fleet.GetTransform());
            break;
        case 7:
            if (body) body->SetVelocity(random.OnUnitSphere() * 20);
            break;
        default:
            // Reached when the draw is 8, and then one time in five: about 0.3 * 1/9 * 0.2, or 0.7
            // % of the calls, so that most objects live long enough to be disturbed.
            if (random.Value() < 0.2f) Destroy(object);
        }
    };
    for (int frame = 0; frame < 4000; frame++)
    {
        // Dropping dead references first makes the limit of 30 count the living; one new object a
        // frame then refills the crowd.
        std::erase_if(objects, [](const Ref<SceneObject>& object) { return !object; });
        if (objects.size() < 30)
        {
            RigidBody& body =
                world.Drop({4 * random.Value() - 2, 3, 4 * random.Value() - 2}, random.Value() < 0.5f, 0.5f);
            body.Object().Add<Watcher>().Disturb = disturb;
            objects.emplace_back(body.Object());
        }
        // Disturbs from outside the callbacks too. These calls alone bring about 4000 * 0.3 = 1200
        // disturbances, enough for the 1000 expected below.
        disturb();
        world.Run(0.02);
    }
    EXPECT_GT(disturbances, 1000);

    // Everything apart: whoever still counts somebody missed an exit, unless that one was destroyed.
    std::set<int> alive;
    for (std::size_t i = 0; i < objects.size(); i++)
    {
        if (!objects[i]) continue;
        SceneObject& object = *objects[i];
        // Nothing may change any more while the last exits come in.
        object.Get<Watcher>()->Disturb = {};
        object.GetTransform().SetParent(nullptr);
        object.SetActive(true);
        // Kinematic, so that it stays where it is put instead of falling.
        object.Get<RigidBody>()->SetKinematic(true);
        // Ten units apart for things half a unit in size, and far from the floor: nothing touches
        // anything here.
        object.Get<RigidBody>()->SetPose({100 + 10 * static_cast<float>(i), 50, 0}, {});
        alive.insert(object.Get<Collider>()->InstanceId());
    }
    world.Run(0.04);
    // The floor and the trigger box aren't in the set either, so this judges only the dropped
    // objects among themselves.
    for (const Ref<SceneObject>& object : objects)
        if (object)
            for (const auto& others : {object->Get<Watcher>()->Touched, object->Get<Watcher>()->Entered})
                for (const int other : others)
                    EXPECT_FALSE(alive.contains(other));
}

/// A shell from the pool: it flies as a kinematic body of triggers, goes into water, turns solid there, bounces, and
/// returns to the pool in its own callback.
struct Shell : Component, IContactListener, ITriggerListener
{
    // The callbacks in the order they came; a missing, doubled or late one changes the text.
    std::string Story;

    void OnTriggerEnter(Collider&) override
    {
        Story += "into water, ";
        Get<Collider>()->SetTrigger(false);
        Get<RigidBody>()->SetKinematic(false);
        // Set after the body has stopped being kinematic, so that the speed is given to a body
        // that flies by it.
        Get<RigidBody>()->SetVelocity({0, -60, 0});
    }

    void OnTriggerExit(Collider&) override { Story += "out of water, "; }

    void OnContactEnter(const Contact& contact) override
    {
        // The sign is turned so that falling reads as a positive number, rounded to a whole one:
        // -60 becomes "60".
        Story += fmt::format("struck at {:.0f}, ", -contact.Velocity.y);
        // Switching itself off here also ends the test's inner loop. No exit is expected to
        // follow.
        Object().SetActive(false);
    }

    void OnContactExit(const Contact&) override { Story += "parted, "; }
};

TEST(PhysicsStorm, AShellLivesTheSameLifeAThousandTimes)
{
    TestWorld world;
    world.MakeBox({0, -1, 0}, {12, 2, 12});
    world.MakeBox({0, 2, 0}, {12, 4, 12}).SetTrigger(true);
    RigidBody& body = world.Drop({0, 0, 0}, true, 0.4f);
    // Without gravity the shell still has the 60 it was given when it strikes.
    body.SetSettings({.UseGravity = false});
    SceneObject& object = body.Object();
    Shell& shell = object.Add<Shell>();
    object.SetActive(false);
    for (int life = 0; life < 1000; life++)
    {
        shell.Story.clear();
        // The last life left the shell solid and dynamic. Both are put back, and the place is set,
        // while it is still switched off, so that it wakes above the water as a trigger.
        object.Get<Collider>()->SetTrigger(true);
        body.SetKinematic(true);
        body.SetPose({static_cast<float>(life % 7) - 3, 5, 0}, {});
        object.SetActive(true);
        // Sinking 0.3 a step from 5, the shell reaches the water's top at 4 within a few steps,
        // then falls 60 * 0.02 = 1.2 a step. Twenty steps are ample, and the limit keeps a lost
        // shell from looping forever.
        for (int i = 0; i < 20 && object.IsActive(); i++)
        {
            if (body.IsKinematic()) body.MoveTo(body.Position() - Vec3(0, 0.3f, 0), {});
            world.Run(0.02);
        }
        ASSERT_EQ(shell.Story, "into water, struck at 60, ") << life;
        // One more step with the shell switched off: no exit may come late.
        world.Run(0.02);
        ASSERT_EQ(shell.Story, "into water, struck at 60, ") << life;
    }
}

} // namespace
