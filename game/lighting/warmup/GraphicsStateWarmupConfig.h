#pragma once

#include "engine/render/shader/GraphicsStates.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What players' devices have drawn, one collection for each kind of device.
class GraphicsStateWarmupConfig : public Asset
{
public:
    using Asset::Asset;

    std::vector<std::shared_ptr<GraphicsStateCollection>> Collections;

private:
    BOOST_DESCRIBE_CLASS(GraphicsStateWarmupConfig, (Asset), (Collections), (), ())
};

} // namespace KV
