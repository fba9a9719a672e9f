/*
 * Builds the indirect light of a level and keeps it up to date. BuildAsync waits for the voxels,
 * fixes the grid and solves all of it; after StartUpdates a loop polls the tracker and solves only
 * the regions that have changed. Both go through SolveAsync, which queues steps for the pacer in
 * two halves: first the shape (cells, sun map, occlusion, surfaces), then the light (rays,
 * bounces, filter, packing). Jobs share the volume by pointer, while uploads and binding happen
 * here between solutions. Dispose ends it all through the token of `lifetime`.
 */
#include "game/lighting/voxels/VoxelGIRuntime.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/render/RenderFeature.h"
#include "engine/render/TextureFormat.h"
#include "game/lighting/voxels/VoxelGIRasterizer.h"
#include "voxels/VoxelsContainer.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr int Edge = VoxelGIGrid::BrickCells;

double Milliseconds(std::int64_t ticks)
{
    // There are 10,000 ticks in a millisecond: 25,000 ticks are 2.5 ms.
    return static_cast<double>(ticks) / 10'000;
}

/// A job for each unit of a step: it keeps the volume, whatever becomes of the level.
template <class Work>
struct Unit
{
    std::shared_ptr<VoxelGIVolume> Volume;
    Work Do;
    // A step may be scheduled in several parts, and the index counts from 0 in each of them: with
    // First 64, index 3 is unit 67.
    int First;

    void Execute(int index) const { Do(*Volume, First + index); }
};

// Wraps work on single units as a step that can be scheduled part by part. The cost is at least 1,
// even where a rect has no width.
template <class Work>
VoxelGIStep Step(VoxelGIPass pass, int count, int unitCost, int batch, std::shared_ptr<VoxelGIVolume> volume, Work work)
{
    return {pass, count, static_cast<float>(std::max(1, unitCost)),
            [volume = std::move(volume), work, batch](int start, int units, const JobHandle& after) {
                return Jobs::ScheduleFor(Unit<Work>{volume, work, start}, units, batch, after);
            }};
}

// Rasterizing empties and counts whole bricks, so a region that ends inside one must be widened to
// its edge.
VoxelGIRegion WholeBricks(const VoxelGIRegion& cells)
{
    const VoxelGIRegion bricks = cells.ToBricks();
    return {bricks.Min * Edge, bricks.Max * Edge};
}

} // namespace

// The parameter is copied into the member before it is moved into the tracker. This holds because
// the header declares `isSceneHidden` before `tracker`; swapped, the member would copy from what
// had been moved away.
VoxelGIRuntime::VoxelGIRuntime(std::shared_ptr<VoxelGIConfig> config, Scene scene, std::function<bool()> isSceneHidden)
    : config(std::move(config)), scene(std::move(scene)), isSceneHidden(isSceneHidden),
      tracker(std::move(isSceneHidden))
{}

VoxelGIRuntime::~VoxelGIRuntime()
{
    Dispose();
}

Task<bool> VoxelGIRuntime::BuildAsync(Progress progress)
{
    const Token token = lifetime.GetToken();
    tracker.Scan(scene);
    const Moment deadline(config->ReadinessTimeout, Time::Unscaled);
    // After the timeout the build goes on with what is there. Containers that become ready later
    // are found by DetectAvailabilityChanges, once updates run.
    const auto isReady = [this, deadline] { return tracker.AreContainersReady() || deadline.HasCome(); };
    if (!isReady() && !co_await UnlessCancelled(WaitUntil(isReady, token))) co_return false;
    if (!TryCreateVolume()) co_return false;
    // Changes gathered while waiting are dropped, as the full build covers them. Those that come
    // from here on stay pending for the update loop.
    tracker.TakePending();

    const std::int64_t start = Jobs::Timestamp();
    if (config->UseAllCoresWhileLoading)
    {
        // Kept in a member and not in a local, so that Dispose can put the count back if the build
        // is cut short.
        restoredWorkers = Jobs::WorkerCount();
        Jobs::SetWorkerCount(Jobs::MaxWorkerCount());
    }
    const std::vector<VoxelGIRegion> all{volume->Grid.AllCells()};
    const bool isDone = co_await SolveAsync(all, config->LoadingBudget, progress, token);
    RestoreWorkers();
    // Dispose does its work only once, so whatever was bound after it would stay bound.
    if (!isDone) co_return false;
    volume->UploadIrradiance();
    volume->UploadOcclusion(volume->Grid.AllCells());
    volume->Bind(*config);
    if (config->SourceShader) config->SourceShader->StandIn = config->LitShader;
    if (config->LogTimings)
        Log::Info(
            fmt::format("[VoxelGI] Built {} x {} x {} cells of {:.2f} in {:.0f} ms; {} lit bricks, memory {:.1f} MB",
                        volume->Grid.Size.x, volume->Grid.Size.y, volume->Grid.Size.z, volume->Grid.CellSize,
                        Milliseconds(Jobs::Timestamp() - start), volume->Radiance.LitCount(),
                        static_cast<double>(volume->MemoryBytes()) / 1048576));
    co_return true;
}

/// Where the level is too large for memory, or for the device's textures, its cells grow.
bool VoxelGIRuntime::TryCreateVolume()
{
    constexpr std::int64_t mostCells = 64'000'000;
    // This also captures the bounds of each container, without which CollectSources would pass it
    // over later.
    const std::optional<Box> content = tracker.FindBounds(VoxelGIShadowBounds::FromSun());
    if (!content) return false;
    const Box box = CalculateVoxelGIVolume(*content, *config);
    const int mostSize = MostVolumeSize();
    const auto isTooLarge = [&](const VoxelGIGrid& grid) {
        // The first factor is widened so that the product is counted in 64 bits: 2048 cells each
        // way make about 8.6 billion, too many for an int.
        return static_cast<std::int64_t>(grid.Size.x) * grid.Size.y * grid.Size.z > mostCells ||
               std::max({grid.Size.x, grid.Size.y, grid.Size.z}) > mostSize;
    };
    float cellSize = config->CellSize;
    VoxelGIGrid grid(box.Min, box.Max, cellSize);
    // Cells grow by a tenth at a time: 0.25, 0.275, 0.3025. Each try starts from the same box and
    // leaves the config as it is.
    while (isTooLarge(grid))
        grid = VoxelGIGrid(box.Min, box.Max, cellSize *= 1.1f);
    if (cellSize > config->CellSize)
        Log::Info(fmt::format("[VoxelGI] The level is too large for cells of {}: they are {:.2f} wide.",
                              config->CellSize, cellSize));
    volume = std::make_shared<VoxelGIVolume>(grid, *config, VoxelGILighting::Capture());
    return true;
}

// The light steps can't be queued together with the shape steps: their count is the number of lit
// bricks, known only when the surfaces have been found and Collect has run.
Task<bool> VoxelGIRuntime::SolveAsync(std::vector<VoxelGIRegion> regions, float budget, Progress progress, Token token)
{
    std::vector<VoxelGIStep> steps;
    for (const VoxelGIRegion& region : regions)
        AddShapeSteps(steps, region);
    // Each half of the work fills half of the bar: 0.5 in the second half shows as 0.75. The inner
    // function holds its own copy of `progress`.
    const auto half = [&progress](float from) -> Progress {
        if (!progress) return {};
        return [progress, from](float value) { progress(from + value / 2); };
    };
    if (!co_await pacer->RunAsync(std::move(steps), budget, half(0), token)) co_return false;
    // The same bricks as in the Surfaces step of AddShapeSteps; the two regions must stay alike.
    for (const VoxelGIRegion& region : regions)
        volume->Radiance.Collect(region.ToBricks().Expand(1).Clamp(volume->Grid.BrickSize));
    // The vector has been moved from, so it is set to empty before it is filled again.
    steps = {};
    AddLightSteps(steps, regions);
    co_return co_await pacer->RunAsync(std::move(steps), budget, half(0.5f), token);
}

// Queues what depends on the shape of one region. Rasterizing comes first, since the later passes
// read the cells that it writes. The sources are collected right here, before any job runs.
void VoxelGIRuntime::AddShapeSteps(std::vector<VoxelGIStep>& steps, const VoxelGIRegion& region)
{
    const VoxelGIGrid& grid = volume->Grid;
    const VoxelGIRegion bricks = region.ToBricks();
    VoxelGISceneTracker::Sources found = tracker.CollectSources(grid.CellsToWorld(region), grid);
    const VoxelGIRasterizeJob draw{volume->Cells, bricks,
                                   std::make_shared<const std::vector<VoxelGISource>>(std::move(found.All))};
    const IVec3 cells = region.Size();
    // A unit is a layer of bricks, and its cost the cells in it: 40 x 32 cells with an Edge of 4
    // make 5120. Step isn't used, because the owners must hear of each job that reads their
    // voxels; one may be gone by then, hence the check.
    steps.push_back({VoxelGIPass::Rasterize, bricks.Size().z, static_cast<float>(cells.x * cells.y * Edge),
                     [draw, owners = std::move(found.Owners)](int start, int count, const JobHandle& after) {
                         VoxelGIRasterizeJob part = draw;
                         // Execute counts layers from Bricks.Min.z, so the part is shifted there:
                         // start 3 and layer 2 work on layer 5 of the region.
                         part.Bricks.Min.z += start;
                         JobHandle drawn = Jobs::ScheduleFor(std::move(part), count, 1, after);
                         for (const Ref<Cindrel::VoxelsContainer>& owner : owners)
                             if (owner) owner->RegisterVoxelDataReadDependency(drawn);
                         return drawn;
                     }});

    const BoxOf<IVec2> rect = volume->Sun.GetRect(grid.CellsToWorld(region));
    // A unit is a row of the rect. A rect turned inside out has a negative height, which counts as
    // no rows.
    steps.push_back(
        Step(VoxelGIPass::SunMap, std::max(0, rect.Size().y), rect.Size().x, 1, volume,
             [rect](VoxelGIVolume& all, int row) { VoxelGISunMapJob{all.Cells, all.Sun, rect}.Execute(row); }));

    // Openness depends on cells within the radius, so it changes beyond the region too.
    // UpdateAsync uploads these same cells.
    const VoxelGIRegion around = VoxelGIOcclusion::CellsAround(region, volume->OcclusionRadius, grid.Size);
    const VoxelGIOcclusion occlusion(volume->Cells, volume->Openness, volume->OcclusionRadius, around);
    // The three passes are cut differently: slices of the sums along z, layers of cells along y,
    // layers of bricks along z. Each count must fit its own pass, or some layers would be left
    // out.
    const IVec3 sums = occlusion.SumsRegion.Size(), size = around.Size(), near = around.ToBricks().Size();
    steps.push_back(Step(VoxelGIPass::OcclusionSlices, sums.z, sums.x * sums.y, 1, volume,
                         [occlusion](VoxelGIVolume&, int layer) { occlusion.SumSquares(layer); }));
    steps.push_back(Step(VoxelGIPass::OcclusionDensity, size.y, size.x * size.z, 1, volume,
                         [occlusion](VoxelGIVolume&, int layer) { occlusion.FindOpenness(layer); }));
    steps.push_back(Step(VoxelGIPass::OcclusionFill, near.z, near.x * near.y, 1, volume,
                         [occlusion](VoxelGIVolume&, int layer) { occlusion.FillSolid(layer); }));

    // A brick beside the region may gain or lose a nearby surface though its own cells stay as
    // they are.
    const VoxelGIRegion beside = bricks.Expand(1).Clamp(grid.BrickSize);
    steps.push_back(Step(VoxelGIPass::Surfaces, beside.Size().z, beside.Size().x * beside.Size().y, 1, volume,
                         [beside](VoxelGIVolume& all, int layer) { all.Radiance.FindSurfaces(beside, layer); }));
}

/// The buffers change places with each bounce and each filter pass.
void VoxelGIRuntime::AddLightSteps(std::vector<VoxelGIStep>& steps, const std::vector<VoxelGIRegion>& regions) const
{
    constexpr int batch = 64;
    const int lit = volume->Radiance.LitCount(), layers = volume->Grid.BrickSize.z,
              layerSize = volume->Grid.BrickSize.x * volume->Grid.BrickSize.y;
    // Every lit brick is asked for each region, since rays from far away may pass through the
    // change.
    for (const VoxelGIRegion& region : regions)
    {
        const VoxelGIChange change(region, volume->Grid, volume->Sun);
        steps.push_back(Step(VoxelGIPass::Trace, lit, 1, batch, volume,
                             [change](VoxelGIVolume& all, int index) { all.Radiance.Trace(change, index); }));
    }
    // The number of the buffer written last; it counts on although two take turns. After three
    // bounces it is 2, two filter passes read 2 and 3, and Pack reads 4. Each step captures its
    // number by value, before the count moves on.
    int buffer = -1;
    for (int bounce = 0; bounce < config->InitialBounces; bounce++, buffer++)
        steps.push_back(Step(VoxelGIPass::Bounce, lit, 1, batch, volume,
                             [bounce](VoxelGIVolume& all, int index) { all.Radiance.Bounce(bounce, index); }));
    for (int pass = 0; pass < config->FilterIterations; pass++, buffer++)
        steps.push_back(Step(VoxelGIPass::Filter, layers, layerSize, 1, volume,
                             [buffer](VoxelGIVolume& all, int layer) { all.Radiance.Filter(buffer, layer); }));
    steps.push_back(Step(VoxelGIPass::Pack, layers, layerSize, 1, volume,
                         [buffer](VoxelGIVolume& all, int layer) { all.Radiance.Pack(buffer, layer); }));
}

void VoxelGIRuntime::StartUpdates()
{
    Forget(UpdateLoopAsync(lifetime.GetToken()));
}

/// An update that fails ends the light: or the shade of a fallen house would stay.
Task<> VoxelGIRuntime::UpdateLoopAsync(Token token)
{
    try
    {
        // Unscaled time keeps the polls coming while the game's time stands still. An interval of
        // 0 or less polls at each frame.
        while (co_await UnlessCancelled(config->PollInterval > 0 ? Delay(config->PollInterval, token, Time::Unscaled)
                                                                 : NextFrame(token)))
        {
            volume->Bind(*config);
            // Stands before the test of IsPaused, so that containers which come or go during a
            // pause are noted as well.
            tracker.DetectAvailabilityChanges();
            // Each new change starts the wait again: with a delay of 0.5 s and changes at 1.0 and
            // 1.3, nothing is solved before 1.8.
            const bool isQuiet = Clock::Current().UnscaledNow() - tracker.LastChangeTime() >= config->SettleDelay;
            if (IsPaused || !tracker.HasPendingChanges() || !isQuiet) continue;
            if (!co_await UpdateAsync(token)) co_return;
        }
        co_return;
    }
    catch (const std::exception&)
    {
        Log::Exception(std::current_exception());
    }
    // Reached only after an exception; a cancelled loop returns from within the try.
    Dispose();
}

Task<bool> VoxelGIRuntime::UpdateAsync(Token token)
{
    const std::int64_t start = Jobs::Timestamp();
    // Takes the list over, so changes made during the solution gather for the next update.
    const std::vector<Box> changes = tracker.TakePending();
    const std::vector<VoxelGIRegion> regions = MergeRegions(changes);
    if (regions.empty()) co_return true;
    if (!co_await SolveAsync(regions, config->BackgroundBudget, {}, token)) co_return false;
    // The light is uploaded as a whole, because a change in one region can alter it anywhere;
    // occlusion and sun shadows follow by region.
    volume->UploadIrradiance();
    for (const VoxelGIRegion& region : regions)
    {
        volume->UploadOcclusion(VoxelGIOcclusion::CellsAround(region, volume->OcclusionRadius, volume->Grid.Size));
        CachedSunShadow::RenderAgain(volume->Grid.CellsToWorld(region));
    }
    if (config->LogTimings)
        Log::Info(fmt::format("[VoxelGI] Updated {} regions in {:.0f} ms", regions.size(),
                              Milliseconds(Jobs::Timestamp() - start)));
    co_return true;
}

std::vector<VoxelGIRegion> VoxelGIRuntime::MergeRegions(const std::vector<Box>& boxes) const
{
    // Rounded up to full cells: a margin of 1 with cells of 0.3 gives 4.
    const int margin = ToInt32(std::ceil(config->UpdateMargin / volume->Grid.CellSize));
    std::vector<VoxelGIRegion> regions;
    for (const Box& box : boxes)
    {
        VoxelGIRegion region = volume->Grid.WorldToCells(box, 1);
        // Changes outside the grid have nothing to light.
        if (region.IsEmpty()) continue;
        region = WholeBricks(region);
        const auto isNear = [&](const VoxelGIRegion& other) { return other.Expand(margin).Overlaps(region); };
        // The search begins anew after each union, as the grown region may now be near one that
        // was passed before, and erasing makes the iterator invalid. With a margin of 5, a box at
        // 8 to 12 joins 0 to 4 and 16 to 20 into 0 to 20.
        for (auto near = std::ranges::find_if(regions, isNear); near != regions.end();
             near = std::ranges::find_if(regions, isNear))
        {
            region = region.Union(*near);
            regions.erase(near);
        }
        regions.push_back(region);
    }
    return regions;
}

void VoxelGIRuntime::RestoreWorkers()
{
    // The exchange leaves -1 behind, so a second call, such as from Dispose after a finished
    // build, changes nothing.
    if (const int count = std::exchange(restoredWorkers, -1); count >= 0) Jobs::SetWorkerCount(count);
}

void VoxelGIRuntime::Dispose()
{
    // The destructor and a failed update loop both come here, perhaps after the owner has; only
    // the first call acts.
    if (std::exchange(isDisposed, true)) return;
    RestoreWorkers();
    if (config->SourceShader) config->SourceShader->StandIn = nullptr;
    VoxelGIVolume::Unbind();
    lifetime.Cancel();
}

} // namespace KV
