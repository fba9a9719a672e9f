/*
 * Keeps one Entry per template id, with a list of idle instances and a list of those it counts.
 * Taking pops the newest idle one or copies the template below a sleeping root, then places it;
 * pushing switches it off and lists it as idle. The state is shared through the application.
 * Persistent pools make their copies in the root scene, others in the scene they were preloaded
 * for. SetRootScene has to come before the first copy, or the scene active at that moment becomes
 * the root.
 */
#include "game/common/pooling/PoolingSystem.h"

#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "game/common/scenes/SceneUtils.h"

#include <unordered_map>
#include <vector>

namespace KV
{

/// The pool of one template.
struct PoolingSystem::Entry
{
    // Settled by whoever asks for the pool first: true without a valid scene. A later Preload that
    // names a scene doesn't change it.
    bool IsPersistent = true;
    Engine::Scene Scene;
    // Tells this pool from an earlier one of the same template, since each instance carries the
    // number of the pool that counts it.
    int Number = 0;                                // never used again
    std::vector<Ref<PoolableBehaviour>> Available; // the last one goes first
    std::vector<Ref<PoolableBehaviour>> Instances; // all that live, and perhaps some that don't

    void DropDead()
    {
        std::erase_if(Instances, [](const auto& instance) { return !instance; });
    }

    void Track(PoolableBehaviour& instance)
    {
        // An instance that outlived its pool carries an old number, so a pool made anew for the
        // template counts it when it is pushed.
        if (instance.pool == Number) return;
        instance.pool = Number;
        // The scan for dead references waits until the vector is full, which spares most calls the
        // work and may save it from growing.
        if (Instances.size() == Instances.capacity()) DropDead();
        Instances.emplace_back(instance);
    }

    PoolableBehaviour* TakeIdle()
    {
        while (!Available.empty())
        {
            PoolableBehaviour* instance = Available.back().Get();
            Available.pop_back();
            // Push leaves idle objects where they are, so they may have been destroyed along with
            // their surroundings.
            if (!instance || instance->Object().IsDoomed()) continue;
            instance->isIdle = false;
            return instance;
        }
        return nullptr;
    }
};

/// Ends with the application.
struct PoolingSystem::State
{
    std::unordered_map<int, Entry> Entries; // by template
    int LastNumber = 0;
    Engine::Scene RootScene;
    Ref<SceneObject> PersistentRoot;
    std::unordered_map<Engine::Scene, Ref<SceneObject>> SceneRoots;
    Subscription SceneUnloaded = Scenes::Current().Unloaded.Subscribe(&PoolingSystem::ReleaseScene);

    Entry* Find(int templateId)
    {
        const auto found = Entries.find(templateId);
        return found == Entries.end() ? nullptr : &found->second;
    }

    Entry& Get(const PoolableBehaviour& model, const Engine::Scene& scene)
    {
        const auto [entry, isNew] = Entries.try_emplace(model.InstanceId());
        if (isNew)
        {
            entry->second.IsPersistent = !scene.IsValid();
            entry->second.Scene = scene;
            entry->second.Number = ++LastNumber;
        }
        return entry->second;
    }

    SceneObject& GetPersistentRoot()
    {
        if (!RootScene.IsValid()) RootScene = Scenes::Current().Active();
        return GetRoot(PersistentRoot, RootScene);
    }

    /// It is switched off, so what lies below sleeps whatever its own state.
    static SceneObject& GetRoot(Ref<SceneObject>& root, const Engine::Scene& scene)
    {
        if (!root)
        {
            root = scene.Create("[Pool]");
            root->SetActive(false);
        }
        return *root;
    }

    PoolableBehaviour& Make(Entry& entry, const PoolableBehaviour& model)
    {
        // The index operator adds an empty reference for a scene seen for the first time, and
        // GetRoot fills it in place.
        SceneObject& root = entry.IsPersistent ? GetPersistentRoot() : GetRoot(SceneRoots[entry.Scene], entry.Scene);
        // Copied while switched off, so that it doesn't wake before Place has set it up.
        Component& copy = CopyComponent(model, {.Active = false, .Parent = &root});
        auto& instance = static_cast<PoolableBehaviour&>(copy);
        instance.poolId = model.InstanceId();
        entry.Track(instance);
        return instance;
    }
};

namespace
{

/// Wakes it last, when all else is as it should be.
void Place(SceneObject& object, const Placing& placing)
{
    Transform& transform = object.GetTransform();
    if (placing.Parent)
        transform.SetParent(&placing.Parent->GetTransform(), placing.KeepWorld ? Keeping::World : Keeping::Local);
    else
    {
        // An idle instance may still lie below a pool's root or the parent of its last use.
        transform.SetParent(nullptr);
        object.MoveTo(placing.In.IsValid() ? placing.In : Scenes::Current().Active());
    }
    if (placing.Position) transform.SetPosition(*placing.Position);
    if (placing.Rotation) transform.SetRotation(*placing.Rotation);
    object.SetActive(placing.Active);
}

} // namespace

PoolingSystem::State& PoolingSystem::Current()
{
    return Application::Current().Shared<State>();
}

void PoolingSystem::SetRootScene(const Scene& scene)
{
    State& state = Current();
    state.RootScene = scene;
    // This makes a root only when there is none. One that exists already is moved to the new scene
    // by the next two lines, together with what lies below it.
    SceneObject& root = State::GetRoot(state.PersistentRoot, scene);
    root.GetTransform().SetParent(nullptr);
    root.MoveTo(scene);
}

PoolableBehaviour& PoolingSystem::Take(const PoolableBehaviour& model, const Placing& placing)
{
    State& state = Current();
    // The empty scene matters only if the pool is new, which makes it persistent; a pool preloaded
    // for a scene is used as it is.
    Entry& entry = state.Get(model, {});
    PoolableBehaviour* instance = entry.TakeIdle();
    if (!instance) instance = &state.Make(entry, model);
    Place(instance->Object(), placing);
    return *instance;
}

Ref<PoolableBehaviour> PoolingSystem::Pool(int templateId)
{
    Entry* entry = Current().Find(templateId);
    PoolableBehaviour* instance = entry ? entry->TakeIdle() : nullptr;
    if (instance) Place(instance->Object(), {});
    return instance;
}

void PoolingSystem::Preload(const Template<PoolableBehaviour>& model, int count, const Scene& scene)
{
    if (!model || count < 1) return;
    State& state = Current();
    Entry& entry = state.Get(*model, scene);
    // Dead instances mustn't count towards the goal: with a count of 5 and 3 still alive, the loop
    // makes 2. It ends because Make adds each copy to Instances.
    entry.DropDead();
    while (entry.Instances.size() < static_cast<std::size_t>(count))
    {
        PoolableBehaviour& instance = state.Make(entry, *model);
        instance.isIdle = true;
        entry.Available.emplace_back(instance);
    }
}

void PoolingSystem::Push(Ref<PoolableBehaviour> instance)
{
    if (!instance || instance->isIdle) return;
    instance->isIdle = true; // first: whoever hears of the next line may push it again
    instance->Object().SetActive(false);
    // When the pool is gone, as after ReleaseScene, the object stays switched off but doesn't
    // count as idle, so a later push is tried again.
    if (Entry* entry = Current().Find(instance->poolId))
    {
        entry->Track(*instance);
        entry->Available.push_back(instance);
    }
    else
        instance->isIdle = false;
}

void PoolingSystem::PushToMainSceneRoot(Ref<PoolableBehaviour> instance)
{
    Push(instance);
    // This also holds for an instance that was idle before, since Push left it below its old
    // parent. Those of scene pools stay, as their pool ends with the scene.
    if (instance && BelongsToRun(*instance))
        instance->GetTransform().SetParent(&Current().GetPersistentRoot().GetTransform());
}

bool PoolingSystem::BelongsToRun(const PoolableBehaviour& instance)
{
    const Entry* entry = Current().Find(instance.poolId);
    return entry && entry->IsPersistent;
}

void PoolingSystem::PushAllChildren(const Component& component, bool ignoreSelf)
{
    // Collected before the first push, because pushing reparents objects and would change the tree
    // during a walk.
    std::vector<Ref<PoolableBehaviour>> instances;
    component.Object().GetAllInChildren<PoolableBehaviour>(instances, Inactive::Include);
    for (const Ref<PoolableBehaviour>& instance : instances)
        if (!ignoreSelf || instance.Get() != &component) PushToMainSceneRoot(instance);
}

void PoolingSystem::PushAllRoots(const Scene& scene)
{
    // GetRoots returns a list of its own, so objects can leave the scene while the loop runs.
    for (const SceneObject* root : SceneUtils::GetRoots(scene))
        if (PoolableBehaviour* instance = root->Get<PoolableBehaviour>(); instance && BelongsToRun(*instance))
            PushToMainSceneRoot(instance);
}

void PoolingSystem::ReleaseScene(const Scene& scene)
{
    State& state = Current();
    // Only the bookkeeping goes; no instance is destroyed here.
    std::erase_if(state.Entries,
                  [&](const auto& entry) { return !entry.second.IsPersistent && entry.second.Scene == scene; });
    state.SceneRoots.erase(scene);
}

void PoolingSystem::Unload(const Template<PoolableBehaviour>& model)
{
    State& state = Current();
    Entry* entry = model ? state.Find(model->InstanceId()) : nullptr;
    if (!entry) return;
    // The list is emptied before anything is destroyed, so a push during destruction can't change
    // what is being walked.
    for (const Ref<PoolableBehaviour>& instance : std::exchange(entry->Available, {}))
        if (instance) Destroy(instance->Object());
    // Those just destroyed are still marked idle, so they drop out even if a reference to them
    // still holds. What is in use stays listed and keeps the entry alive, so it can be pushed
    // later.
    std::erase_if(entry->Instances, [](const auto& instance) { return !instance || instance->isIdle; });
    if (entry->Instances.empty()) state.Entries.erase(model->InstanceId());
}

} // namespace KV
