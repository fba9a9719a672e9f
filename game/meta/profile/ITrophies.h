#pragma once

#include "engine/core/Event.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What duels have brought the player, for those who show it.
class ITrophies
{
public:
    virtual ~ITrophies() = default;

    virtual int Trophies() const = 0;

    virtual int League() const = 0;

    Event<> Changed;
};

} // namespace KV
