#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Shows how an entity dies.
class IEntityDestructionPresentation
{
public:
    virtual ~IEntityDestructionPresentation() = default;
    virtual Task<> WaitForCompletionAsync(Token token) = 0;
};

/// Puts a destroyed entity together again. Its health comes later.
class IEntityDestructionRecovery
{
public:
    virtual ~IEntityDestructionRecovery() = default;
    virtual Task<> RecoverAsync(Token token) = 0;
};

} // namespace KV
