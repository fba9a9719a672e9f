/*
 * Builds five ready-made debris effects and the inactive template objects that their pools copy.
 * The effects are created by name as members, then the constructor connects them with prefabs,
 * motion and scatter. Much is shared: both kinds of cubes use one particle prefab, lumps and
 * pieces one fragment prefab, and one scatter profile serves all. A change to a shared part
 * therefore shows in several effects. The templates go into the current scenes, which must exist
 * before a Debris is made.
 */
#pragma once

#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/render/RenderTypes.h"
#include "engine/scene/SceneTypes.h"
#include "tests/voxels/StructureWorld.h"
#include "voxels/VoxelTypes.h"
#include "voxels/effects/ParticleDestructionEffect.h"
#include "voxels/effects/PersistentDestructibleEffect.h"
#include "voxels/effects/PhysicalFragmentsEffect.h"
#include "voxels/effects/VoxelScatterProfileDefinition.h"

/// Everything that breaks off can become, out of pools of the same size. What flies is gone after half a second.
struct Debris
{
    explicit Debris(int poolSize)
    {
        Engine::RegisterDataTypes(Types);
        Engine::RegisterSceneTypes(Types);
        Engine::RegisterRenderTypes(Types);
        Engine::RegisterPhysicsTypes(Types);
        Cindrel::RegisterVoxelTypes(Types);

        const auto scatter = std::make_shared<Cindrel::VoxelScatterProfileDefinition>();
        const auto motion = std::make_shared<Cindrel::PhysicalFragmentMotionProfileDefinition>();
        motion->DefaultScatterProfile = scatter;
        const auto cubes = MakeTemplate<Cindrel::VoxelParticlesSystem>(poolSize);
        // Small on purpose of counting: tests rely on a full system holding exactly 50.
        cubes->Particles().MaxParticles = 50;
        cubes->Particles().StartLifetime = 0.5f;
        Cubes->Prefab = cubes;
        Cubes->ScatterProfile = scatter;
        // Small cubes have no prefab or scatter of their own and take both from Cubes.
        SmallCubes->SourceEffect = Cubes;
        SmallCubes->ParticleVoxelSize = 0.5f;
        const auto fragment = MakeTemplate<Cindrel::PooledVoxelFragment>(poolSize);
        // Lumps and Piece are of different types, so the list has to name their common base.
        for (Cindrel::PhysicalFragmentsEffectDefinitionBase* effect :
             std::initializer_list<Cindrel::PhysicalFragmentsEffectDefinitionBase*>{Lumps.get(), Piece.get()})
        {
            effect->Prefab = fragment;
            effect->MotionProfile = motion;
            effect->LifetimeRange = {0.1f, 0.5f};
        }
        Engine::SceneObject& ruin = MakeModel("Ruin");
        // The ruin's processor refuses a mesh collider that is not convex.
        ruin.Add<Engine::MeshCollider>().SetConvex(true);
        Ruin->Prefab = Engine::Keep(ruin.Add<Cindrel::PersistentVoxelFragment>());
        Ruin->MotionProfile = motion;
        // Lumps would be refused here, as small pieces have to take over whole objects.
        Ruin->SmallPieces = Piece;
        Ruin->MinimumVoxels = 4;
    }

    std::vector<std::shared_ptr<Cindrel::VoxelDestructionEffectDefinition>> All() const
    {
        return {Cubes, SmallCubes, Lumps, Piece, Ruin};
    }

    std::size_t RentedCount() const
    {
        // Covers Cubes and SmallCubes through the first pool, Lumps and Piece through the second.
        // Ruins are not included.
        Cindrel::SharedPools& pools = Cindrel::SharedPools::Current();
        return pools.Get(*Cubes->Prefab).ActiveItems().size() + pools.Get(*Lumps->Prefab).ActiveItems().size();
    }

    Engine::TypeRegistry Types;
    // Make converts itself to whatever pointer type the member has, so the type is written only
    // once. The pointers are const, the effects behind them are not.
    const std::shared_ptr<Cindrel::ParticleDestructionEffectDefinition> Cubes = Make("Cubes");
    const std::shared_ptr<Cindrel::FixedSizeParticleDestructionEffectDefinition> SmallCubes = Make("Small cubes");
    const std::shared_ptr<Cindrel::RandomConnectedPhysicalFragmentsEffectDefinition> Lumps = Make("Lumps");
    const std::shared_ptr<Cindrel::WholeBatchPhysicalFragmentsEffectDefinition> Piece = Make("Piece");
    const std::shared_ptr<Cindrel::PersistentDestructibleWholeBatchEffectDefinition> Ruin = Make("Ruin");

private:
    struct Make
    {
        explicit Make(const char* name) : Name(name) {}

        template <class T>
        operator std::shared_ptr<T>() const
        {
            return std::make_shared<T>(Name);
        }

        // Only the pointer is kept, so the name has to live until the conversion; the literals
        // above do.
        const char* Name;
    };

    static Engine::SceneObject& MakeModel(const char* name)
    {
        Engine::SceneObject& model = Engine::Scenes::Current().Permanent().Create(name);
        // Switched off, so that a template takes no part in the scene itself.
        model.SetActive(false);
        return model;
    }

    template <class T>
    static std::shared_ptr<T> MakeTemplate(int poolSize)
    {
        T& item = MakeModel("Debris").template Add<T>();
        // Both limits are the same, so a pool of size 1 has no second object to hand out. Settings
        // not named here keep their defaults.
        item.PoolSettings = {.PoolSize = poolSize, .MaxActiveObjectsCount = poolSize};
        return Engine::Keep(item);
    }
};
