#pragma once

#include "engine/async/Cancellation.h"
#include "engine/core/Log.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// The lifetime of a piece of work: its token cancels when this goes, or when one of the given tokens does. What waits
/// for it is resumed inside that call.
class CancellationScope
{
public:
    CancellationScope() = default;

    explicit CancellationScope(std::initializer_list<Token> tokens) : source(CancellationSource::Linked(tokens)) {}

    CancellationScope(const CancellationScope&) = delete;
    CancellationScope& operator=(const CancellationScope&) = delete;

    ~CancellationScope() { Cancel(); }

    Token GetToken() const { return source.GetToken(); }

    bool IsCancelled() const { return source.IsCancelled(); }

    /// This may be gone when it returns.
    void Cancel() noexcept
    {
        LogErrors([this] { source.Cancel(); });
    }

private:
    CancellationSource source;
};

} // namespace KV
