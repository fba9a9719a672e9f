/*
 * Times what damage to a structure costs, from single steps such as decoding contacts, refreshing
 * tables and digging up to whole requests with the frames they take. Each benchmark builds its own
 * Village before the timed loop: copies of one farmhouse, all linked in one graph. The single
 * steps are timed by the library. Whole requests report the time that Village::Measure adds up,
 * since they need frames and workers, and the recovery between them must not count.
 */
#include "tests/voxels/StructureWorld.h"
#include "voxels/attachments/SeamDamage.h"
#include "voxels/attachments/StructureSupport.h"
#include "voxels/attachments/VoxelAttachmentContactCodec.h"
#include "voxels/recipes/StructureBuilder.h"

#include <benchmark/benchmark.h>
#include <chrono>
#include <map>
#include <thread>

using namespace Cindrel;
using namespace Engine;

namespace
{

/// Farmhouses side by side, all in one structure.
struct Village : StructureWorld
{
    // Builds the recipe once and places it as often as asked. Parts are added house by house in
    // recipe order, and the links rely on it: with 10 parts to a house, node 3 of the third house
    // has the id 10 * 2 + 3 = 23.
    explicit Village(int houses)
    {
        const BuiltStructure house = *StructureBuilder("assets").Build("Structures/Farmhouse");
        // Parts whose grids share one array share one model, too. The address can serve as the key
        // because house keeps the arrays alive for the whole loop.
        std::map<const void*, std::shared_ptr<VoxModelAsset>> models;
        for (int i = 0; i < houses; i++)
            for (std::size_t part = 0; part < house.Parts.size(); part++)
            {
                const auto& [grid, place] = house.Grids[part];
                auto& model = models[grid.NativeArray.Data()];
                if (!model) model = MakeModel(grid);
                VoxelsContainer& container = MakeAsleep();
                container.SetAsset(model);
                // The columns of the matrix are the part's axes and its position. The scale comes
                // from the first axis alone, so parts have to be scaled evenly.
                const Vec3 size(Length(place[0].XYZ()));
                container.GetTransform().SetLocalScale(size);
                container.GetTransform().SetRotation(
                    LookRotation(NormalizeOrZero(place[2].XYZ()), NormalizeOrZero(place[1].XYZ())));
                container.GetTransform().SetPosition(place[3].XYZ() + Vec3(60 * static_cast<float>(i), 0, 0));
                auto& object = container.Object().Add<DestructibleVoxels>();
                object.CollapseHangingParts = true;
                // Such a part must hang on its links alone; parts on the ground keep the support
                // they have by default.
                if (!house.AreOnGround[part]) object.SetSupportConfiguration(VoxelSupportFaces::None, {});
                container.Object().SetActive(true);
                Graph.AddNode(object).SetBakedSignature(VoxelAttachmentNodeSignature::Capture(model));
                Parts.emplace_back(object);
            }
        const int parts = static_cast<int>(house.Parts.size());
        for (int i = 0; i < houses; i++)
            for (const VoxelAttachmentLink& link : house.Links)
            {
                const int a = parts * i + link.NodeAId(), b = parts * i + link.NodeBId();
                // The contacts are taken over from the recipe instead of being searched again.
                // They hold for each copy, as a whole house is moved at once.
                VoxelAttachmentLink& copy = Graph.AddLink(a, b);
                copy.SetRequirements(link.Requirements());
                copy.SetBakedData(Graph.TryGetNode(a)->BakedSignature(), Graph.TryGetNode(b)->BakedSignature(),
                                  link.Contacts());
            }
        // The parts run by themselves first; the graph joins in when all nodes and links are
        // there.
        Run(20);
        Graph.Object().SetActive(true);
        Run(1);
    }

    /// Main thread time from the request to its report; workers get their time between the frames.
    double Measure(DestructibleVoxels& part, const VoxelDamageRequest& hit)
    {
        const auto measure = [](auto work) {
            const auto start = std::chrono::steady_clock::now();
            work();
            return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        };
        Task<VoxelDamageReport> report;
        double seconds = measure([&] { report = part.DamageAsync(hit); });
        // Frames goes on counting over several calls, so callers divide it by their hits or set it
        // to zero before.
        for (; !report.IsDone(); Frames++)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(4));
            seconds += measure([&] { Run(1); });
        }
        return seconds;
    }

    // All recoveries are started before the first is waited for, so that they can go on side by
    // side.
    void Recover()
    {
        std::vector<Task<>> recoveries;
        for (const auto& part : Parts)
            recoveries.push_back(part->RecoverAsync());
        for (const Task<>& recovery : recoveries)
            application.Finish(recovery);
        (void)Finish(Parts[0]->DamageAsync(Hit({3, 0, 3}, 1))); // all have cells of their own now
        Run(10);
    }

    // Made before the constructor's body runs, which adds nodes to it.
    VoxelAttachmentGraph& Graph = MakeGraph();
    // In the order of the graph's nodes, so an index here is also that of the node.
    std::vector<Ref<DestructibleVoxels>> Parts;
    int Frames = 0;
};

constexpr int Houses = 14;

// Reaches from x 26 to 42, while the second house is set 60 further on than the first.
VoxelDamageRequest Corner(float depth)
{
    return {.Shape = DamageShape::Sphere({34, 6, 4}, 8, depth), .ColorFill = {{40, 32, 24, 255}, 3}};
}

void Unpack(benchmark::State& state)
{
    Village village(Houses);
    std::vector<std::pair<std::string, int>> packed;
    for (const VoxelAttachmentLink& link : village.Graph.Links())
        packed.emplace_back(VoxelAttachmentContactCodec::EncodeBase64(link.Contacts()), link.ContactCount());
    std::size_t contacts = 0;
    for (auto _ : state)
    {
        // Starts anew in each round, so that the counter shows the contacts of one pass.
        contacts = 0;
        for (const auto& [text, count] : packed)
            contacts += VoxelAttachmentContactCodec::DecodeBase64(text, count).size();
    }
    state.counters["contacts"] = static_cast<double>(contacts);
}

void BuildTables(benchmark::State& state)
{
    Village village(Houses);
    // The tables also go away within the round, so their destruction is part of the time.
    for (auto _ : state)
        Structure tables(village.Graph);
    state.counters["members"] = static_cast<double>(village.Parts.size());
    state.counters["links"] = static_cast<double>(village.Graph.Links().size());
}

void Refresh(benchmark::State& state)
{
    Village village(Houses);
    Structure tables(village.Graph);
    // The first refresh is left out of the time. Nothing changes between the others, so they show
    // what a refresh costs when there is nothing new.
    tables.Refresh();
    for (auto _ : state)
        tables.Refresh();
}

void Solve(benchmark::State& state)
{
    Village village(Houses);
    village.Recover();
    Structure tables(village.Graph);
    tables.Refresh();
    // One entry for each part, in the order of the nodes. They are gathered once, as the rounds
    // don't change any cells.
    std::vector<MemberIslands> islands;
    for (const Ref<DestructibleVoxels>& part : village.Parts)
        islands.push_back({part->CollapseRuntime().Islands(), part->CollapseRuntime().ContactComponents()});
    for (auto _ : state)
        StructureSupport(tables, islands);
}

// Digs the same hole in each round. The parts get copies of their cells to dig in, and the tables
// are refreshed to work on those; afterwards the untouched cells are put back and the lists of
// removed voxels forgotten, or the next round would start with a hole and count it twice. All this
// happens while the clock is stopped.
void Dig(benchmark::State& state, bool isTurned)
{
    Village village(1);
    village.Recover();
    if (isTurned) // a little, so that each part has a lattice of its own
        for (const int part : {5, 8})
            village.Parts[part]->GetTransform().SetRotation(FromEuler({0, 0.1f * static_cast<float>(part), 0}));
    Structure tables(village.Graph);
    int removed = 0;
    for (auto _ : state)
    {
        state.PauseTiming();
        std::vector<VoxelGrid> before;
        for (const auto& part : village.Parts)
            before.push_back(std::exchange(part->VoxelsContainer()->Data, part->VoxelsContainer()->Data.Copy()));
        tables.Refresh();
        state.ResumeTiming();
        SeamDamage(tables, Corner(4)).Execute();
        state.PauseTiming();
        removed = 0;
        for (std::size_t i = 0; i < before.size(); i++)
        {
            removed += village.Parts[i]->RemovedVoxels().Length();
            village.Parts[i]->ForgetRemovedVoxels();
            village.Parts[i]->VoxelsContainer()->Data = before[i];
        }
        state.ResumeTiming();
    }
    state.counters["removed"] = removed;
}

void HitThreeParts(benchmark::State& state)
{
    Village village(1);
    int hits = 0;
    for (auto _ : state)
    {
        // Recovers before each eighth hit. As hits is already raised below, z goes 7, 10 and so on
        // to 25, then 4 for the last hit before the next recovery.
        if (hits++ % 8 == 0) village.Recover();
        VoxelDamageRequest hit = Corner(2);
        hit.Shape.WorldCenter.z += static_cast<float>(3 * (hits % 8));
        state.SetIterationTime(village.Measure(*village.Parts[1], hit));
    }
    state.counters["frames"] = static_cast<double>(village.Frames) / hits;
}

void FallWhole(benchmark::State& state)
{
    Village village(1);
    for (auto _ : state)
    {
        village.Recover();
        // Set back in each round, so the counter shows the frames of the last fall, not an
        // average.
        village.Frames = 0;
        state.SetIterationTime(village.Measure(*village.Parts[0], village.Hit({24, 1, 20}, 60)));
    }
    state.counters["frames"] = village.Frames;
}

void FirstHitInTheVillage(benchmark::State& state)
{
    Village village(Houses);
    int hits = 0;
    for (auto _ : state)
    {
        // Like Village::Recover, but without its small hit at the end. That hit would give the
        // parts cells of their own, and the measured one would no longer be the first to pay for
        // it.
        std::vector<Task<>> recoveries;
        for (const auto& part : village.Parts)
            recoveries.push_back(part->RecoverAsync());
        for (const Task<>& recovery : recoveries)
            village.application.Finish(recovery);
        village.Run(10);
        state.SetIterationTime(village.Measure(*village.Parts[1], Corner(2)));
        hits++;
    }
    state.counters["frames"] = static_cast<double>(village.Frames) / hits;
}

BENCHMARK(Unpack)->Unit(benchmark::kMillisecond);
BENCHMARK(BuildTables)->Unit(benchmark::kMillisecond);
BENCHMARK(Refresh)->Unit(benchmark::kMicrosecond);
BENCHMARK(Solve)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Dig, OneLattice, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Dig, ThreeLattices, true)->Unit(benchmark::kMicrosecond);
BENCHMARK(HitThreeParts)->UseManualTime()->Unit(benchmark::kMillisecond);
// The number of rounds is fixed because the library otherwise goes on until the reported time adds
// up, and the recoveries and sleeps don't count towards it.
BENCHMARK(FallWhole)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(30);
BENCHMARK(FirstHitInTheVillage)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(20);

} // namespace
