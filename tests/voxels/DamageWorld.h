#pragma once

#include "engine/async/CompletionSource.h"
#include "tests/voxels/VoxelWorld.h"
#include "voxels/DestructibleVoxels.h"

#include <functional>

/// Notes what happens to its operations, and can be told to misbehave.
struct TestEffect : Cindrel::VoxelDestructionEffectDefinition
{
    using Operation = Cindrel::VoxelDestructionEffectOperation;

    struct Made
    {
        Cindrel::VoxelDestructionEffectContext Context;
        std::vector<Cindrel::RemovedVoxel> Voxels;
        std::string Steps; // p(ublished) or c(ancelled) at last
    };

    TestEffect() : VoxelDestructionEffectDefinition("Test") {}

    /// Makes the operation of the newest one; by default it is ready at once and has put one object into the scene.
    std::function<Operation(std::shared_ptr<Made>)> Make;
    std::vector<std::shared_ptr<Made>> All;

    struct Publication : Cindrel::VoxelDestructionEffectPublication
    {
        explicit Publication(std::shared_ptr<Made> made) : Effect(std::move(made)) {}

        bool ValidateCanPublish() override
        {
            Effect->Steps += 'v';
            return true;
        }

        void CommitPreparedState() override { Effect->Steps += 'm'; }

        void Publish() override { Effect->Steps += 'p'; }

        void Cancel() override { Effect->Steps += 'c'; }

        std::shared_ptr<Made> Effect;
    };

    struct Processor : Cindrel::IVoxelDestructionEffectProcessor
    {
        explicit Processor(TestEffect& effect) : Effect(effect) {}

        Operation Prepare(const Cindrel::VoxelDestructionEffectContext& context,
                          Cindrel::RemovedVoxelBuffer removed) override
        {
            const auto made = std::make_shared<Made>(context, std::vector(removed.begin(), removed.end()));
            Effect.All.push_back(made);
            if (Effect.Make) return Effect.Make(made);
            return Operation(Cindrel::VoxelDestructionEffectResult{.SpawnedObjects = 1},
                             std::make_shared<Publication>(made));
        }

        TestEffect& Effect;
    };

    std::unique_ptr<Cindrel::IVoxelDestructionEffectProcessor> CreateProcessor() override
    {
        return std::make_unique<Processor>(*this);
    }
};

/// Voxel objects that can break. A cell is a world unit.
struct DamageWorld : VoxelWorld
{
    using Report = Cindrel::VoxelDamageReport;

    Cindrel::DestructibleVoxels& MakeBreakable(const Cindrel::VoxelGrid& grid)
    {
        Cindrel::VoxelsContainer& container = Make(MakeModel(grid));
        auto& object = container.Object().Add<Cindrel::DestructibleVoxels>();
        Run(10);
        return object;
    }

    static Cindrel::VoxelDamageRequest Hit(Engine::Vec3 at, float radius, std::shared_ptr<TestEffect> effect = {})
    {
        return {.Shape = Cindrel::DamageShape::Sphere(at, radius),
                .Impact = {at, {}, Engine::Axis::Forward, 5},
                .Effect = std::move(effect)};
    }

    Report Finish(Engine::Task<Report> report) { return application.Finish(std::move(report)); }

    /// Colliders follow a little later, unless an effect needs them.
    bool ShowsItsCellsSoon(const Cindrel::DestructibleVoxels& object)
    {
        Run(15);
        return ShowsItsCells(*object.VoxelsContainer());
    }

    /// A pillar on a plate, with an arm that hangs on it.
    static Cindrel::VoxelGrid Gallows()
    {
        Cindrel::VoxelGrid grid(12, 12, 3);
        const auto fill = [&](Engine::IVec3 min, Engine::IVec3 max) {
            for (int z = min.z; z <= max.z; z++)
                for (int y = min.y; y <= max.y; y++)
                    for (int x = min.x; x <= max.x; x++)
                        grid(x, y, z) = TestGrids::Tone(0);
        };
        fill({0, 0, 0}, {11, 0, 2});
        fill({1, 1, 1}, {1, 10, 1});
        fill({2, 10, 1}, {10, 10, 1});
        return grid;
    }
};
