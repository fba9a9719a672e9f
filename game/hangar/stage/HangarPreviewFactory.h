#pragma once

#include "engine/inject/Roles.h"
#include "game/common/CancellationScope.h"
#include "game/hangar/stage/HangarPreviewGeometry.h"
#include "game/meta/MetaProgressionConfigProvider.h"

namespace KV
{

/// Makes copies of the player's vehicles to look at, without anything of battle. It keeps what the last one that was
/// asked for and its two neighbours in the catalogue need, so that these are there at once, and whatever somebody waits
/// for. Copies live on by themselves.
///
///     if (const Ref<SceneObject> tank = co_await previews.CreateAsync(vehicle, turntable, token)) …
class HangarPreviewFactory : public Living, public IDisposable
{
public:
    explicit HangarPreviewFactory(MetaProgressionConfigProvider& settings) : settings(settings) {}

    /// So that a copy of it is there at once.
    Task<> PreloadAsync(std::shared_ptr<VehicleConfig> vehicle, Token cancellation);

    /// Null when it was cancelled, when the parent is gone, and for a vehicle that can't be shown; then the log says
    /// why.
    Task<Ref<SceneObject>> CreateAsync(std::shared_ptr<VehicleConfig> vehicle, Ref<SceneObject> parent,
                                       Token cancellation);

    void Dispose() override;

private:
    using Geometry = std::shared_ptr<const HangarPreviewGeometry>;

    struct Entry
    {
        Task<Geometry> Loading; // one for all who ask, also when it has failed
        int Waiting = 0;
    };

    Task<Geometry> LoadAsync(std::shared_ptr<VehicleConfig> vehicle, Token cancellation);
    std::shared_ptr<Entry> GetEntry(const std::shared_ptr<VehicleConfig>& vehicle);
    void Evict();

    MetaProgressionConfigProvider& settings;
    OrderedMap<std::shared_ptr<VehicleConfig>, std::shared_ptr<Entry>> cache;
    std::vector<std::shared_ptr<VehicleConfig>> neighbourhood; // the last one that was asked for comes first
    bool isDisposed = false;
};

} // namespace KV
