/*
 * Loads vehicle geometry for the hangar, shares it between requests and makes copies from it.
 * PreloadAsync and CreateAsync both go through LoadAsync, which moves the neighbourhood to the
 * wanted vehicle, waits for its cache entry and then starts loading its neighbours. Evict drops
 * entries that are outside the neighbourhood and that nobody waits for.
 */
#include "game/hangar/stage/HangarPreviewFactory.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

/// The vehicle, the one before it and the one after it, round the ends. Empty when the player can't have it.
std::vector<std::shared_ptr<VehicleConfig>> NeighbourhoodOf(const std::shared_ptr<VehicleConfig>& vehicle,
                                                            const PlayerVehiclesConfig::List& catalogue)
{
    std::vector<std::shared_ptr<VehicleConfig>> found;
    const auto place = std::ranges::find(catalogue, vehicle, &PlayerVehicleConfig::SharedConfig);
    if (place == catalogue.end()) return found;
    const std::size_t index = static_cast<std::size_t>(place - catalogue.begin()), count = catalogue.size();
    // With five vehicles, index 0 gives 0, 4 and 1. The count is added before 1 is taken away
    // because the index is unsigned. With two vehicles both neighbours are the same one, which the
    // search keeps from being added twice.
    for (const std::size_t i : {index, (index + count - 1) % count, (index + 1) % count})
        if (std::ranges::find(found, catalogue[i]->SharedConfig) == found.end())
            found.push_back(catalogue[i]->SharedConfig);
    return found;
}

} // namespace

Task<> HangarPreviewFactory::PreloadAsync(std::shared_ptr<VehicleConfig> vehicle, Token cancellation)
{
    // The caller gets no geometry; the cache entry holds it for a later CreateAsync.
    return LoadAsync(std::move(vehicle), std::move(cancellation));
}

Task<Ref<SceneObject>> HangarPreviewFactory::CreateAsync(std::shared_ptr<VehicleConfig> vehicle,
                                                         Ref<SceneObject> parent, Token cancellation)
{
    const Geometry geometry = co_await LoadAsync(std::move(vehicle), std::move(cancellation));
    // The parent is checked after the wait, since it may have gone while the geometry was loading.
    co_return geometry&& parent ? Ref(geometry->CreateInstance(*parent)) : Ref<SceneObject>();
}

Task<HangarPreviewFactory::Geometry> HangarPreviewFactory::LoadAsync(std::shared_ptr<VehicleConfig> vehicle,
                                                                     Token cancellation)
{
    if (isDisposed || cancellation.IsCancelled()) co_return nullptr;
    auto wanted = NeighbourhoodOf(vehicle, settings.Vehicles());
    // This returns before the neighbourhood is replaced, so an unknown vehicle evicts nothing.
    if (wanted.empty())
    {
        Log::Error(fmt::format("Hangar preview requires a vehicle from the player catalog: {}.", vehicle->Id()), this);
        co_return nullptr;
    }
    neighbourhood = std::move(wanted);
    const std::shared_ptr<Entry> entry = GetEntry(vehicle);
    // Counted before evicting, so that the entry survives if another request moves the
    // neighbourhood away during the wait.
    entry->Waiting++;
    Evict();
    const Outcome loaded = co_await Settle(Abandonable(entry->Loading, cancellation));
    entry->Waiting--;
    // If the neighbourhood has moved on meanwhile, the last one who waited lets the entry go here.
    Evict();
    if (loaded.IsFailed())
        Log::Error(fmt::format("Cannot show {} in the hangar: {}", vehicle->Id(), DescribeError(loaded.Failure())),
                   this);
    if (isDisposed || !loaded.HasValue() || !loaded.Value()) co_return nullptr;
    // Only the latest request loads neighbours; an older one would fill the cache with vehicles
    // that are no longer near. Dispose empties the neighbourhood, so front() relies on the check
    // of isDisposed above.
    if (neighbourhood.front() == vehicle)
        for (const auto& neighbour : neighbourhood)
            GetEntry(neighbour);
    co_return loaded.Value();
}

std::shared_ptr<HangarPreviewFactory::Entry>
HangarPreviewFactory::GetEntry(const std::shared_ptr<VehicleConfig>& vehicle)
{
    std::shared_ptr<Entry>& entry = cache[vehicle];
    // A failed load stays in its entry too, so it isn't tried again until the entry has been
    // evicted.
    if (!entry) entry = std::make_shared<Entry>(HangarPreviewGeometry::LoadAsync(vehicle));
    return entry;
}

void HangarPreviewFactory::Evict()
{
    cache.RemoveIf([this](const auto& item) {
        return item.second->Waiting == 0 && std::ranges::find(neighbourhood, item.first) == neighbourhood.end();
    });
}

void HangarPreviewFactory::Dispose()
{
    isDisposed = true;
    neighbourhood.clear();
    cache.Clear();
}

} // namespace KV
