#pragma once

#include "engine/async/FrameLoop.h"
#include "voxels/effects/SharedPool.h"
#include "voxels/effects/VoxelFragment.h"

#include <optional>

namespace Cindrel
{

/// A piece that flies, lies for a while and is gone. It comes out of a pool.
class PooledVoxelFragment : public VoxelFragment, public ISharedPooledItem
{
public:
    SharedPoolSettings PoolSettings;

    const SharedPoolSettings& GetPoolSettings() const override { return PoolSettings; }

    /// In seconds of the battle, from its publication on.
    void SetLifetime(float value) { lifetime = value; }

    void PublishPreparedSpawn(const FragmentLaunchData& launch) override;

    void GiveUp() override { RequestPoolRelease(); }

    void OnDestroyed() override;

private:
    Engine::Token UseToken() override { return Lease(); }

    void OnFilled() override;
    void OnMade() override;
    Engine::Task<> PutAway() override;
    bool ShouldReturnToPool() const override;

    float lifetime = 0;
    std::optional<Engine::Moment> returnTime; // once it was published

    BOOST_DESCRIBE_CLASS(PooledVoxelFragment, (VoxelFragment), (PoolSettings), (), ())
};

} // namespace Cindrel
