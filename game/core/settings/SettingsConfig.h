#pragma once

#include "engine/data/Asset.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Between which sizes of the world's picture the player can choose, against that of the window.
class SettingsConfig : public Asset
{
public:
    using Asset::Asset;

    float MinRenderScale = 0.4f, MaxRenderScale = 1;

    static void Mark(Marks<SettingsConfig>& marks)
    {
        marks[&SettingsConfig::MinRenderScale].Range(0.1, 2);
        marks[&SettingsConfig::MaxRenderScale].Range(0.1, 2);
    }

private:
    BOOST_DESCRIBE_CLASS(SettingsConfig, (Asset), (MinRenderScale, MaxRenderScale), (), ())
};

} // namespace KV
