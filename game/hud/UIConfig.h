#pragma once

#include "engine/data/Asset.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <string>

namespace KV
{

/// What all screens agree on.
class UIConfig : public Asset
{
public:
    std::string ViewsResourcePath = "UI"; // the folder that holds the file of every view class
    float DefaultContinueActionShowDelay = 2;
    float LoadScreenCompletedHoldDuration = 0.1f; // seconds for which a full bar stays
    int TankListColumns = 3;

    /// How many cards a list of so many vehicles shows: its last row is filled up with placeholders.
    int GetTankListSize(int tanks) const;

private:
    BOOST_DESCRIBE_CLASS(UIConfig, (Asset),
                         (ViewsResourcePath, DefaultContinueActionShowDelay, LoadScreenCompletedHoldDuration,
                          TankListColumns),
                         (), ())
};

} // namespace KV
