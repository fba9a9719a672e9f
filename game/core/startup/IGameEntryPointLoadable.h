#pragma once

#include "engine/async/Task.h"
#include "game/common/UsingEngine.h"

#include <cstdint>

namespace KV
{

/// Where in the start-up a participant has its turn.
enum class EntryPointLoadStage : std::uint8_t
{
    Prepare,
    BeforeMoravel, // the publisher's SDK
    AfterMoravel,  // its documents are there
    BeforeSaveLoad,
    AfterSaveLoad, // beyond priority 100 everybody finds the player's level and possessions in order
    BeforeLevelLoad,
    AfterLevelLoad, // the battlefield
    BeforeGame
};

/// Takes part in start-up, behind the load screen. Whoever implements this and is registered in the root scope is
/// found.
class IGameEntryPointLoadable
{
public:
    virtual ~IGameEntryPointLoadable() = default;

    /// Lower ones come first; equals in the order of their registration.
    virtual int Priority() const { return 0; }

    virtual EntryPointLoadStage Stage() const = 0;

    /// The next one begins when this task has ended. An error ends the start-up.
    virtual Task<> OnEntryPointLoading() = 0;
};

} // namespace KV
