#pragma once

#include "engine/core/Event.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// The publisher's SDK, as this game starts it.
class MoravelApp
{
public:
    static MoravelApp& Current();

    /// Returns at once; the SDK gets ready by itself. The setting "moravel-key" is the game's key there.
    void Init();

    /// The store holds a paid purchase that nobody has confirmed.
    Event<> NonConfirmedPurchaseReceived;
};

} // namespace KV
