#pragma once

#include "engine/data/Localization.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// The language in which the game speaks to the player.
class LocalizationManager : public Living
{
public:
    /// Done once texts can be shown.
    Task<> WaitForInitialization() const
    {
        const Localization* texts = Localization::Find();
        return texts ? texts->Initialization() : Task<>();
    }
};

} // namespace KV
