#pragma once

#include "game/core/remote/RemoteFieldsLoader.h"
#include "game/lighting/voxels/VoxelGIConfig.h"

namespace KV
{

/// A document that doesn't say so switches the light off: for phones that are too slow.
struct RemoteVoxelGIConfigData
{
    bool IsEnabled = false;
};
BOOST_DESCRIBE_STRUCT(RemoteVoxelGIConfigData, (), (IsEnabled))

class RemoteVoxelGIConfigLoader : public RemoteFieldsLoader<RemoteVoxelGIConfigData, VoxelGIConfig>
{
public:
    using RemoteFieldsLoader::RemoteFieldsLoader;

    std::string DataSource() const override { return Documents().VoxelGI; }
};

} // namespace KV
