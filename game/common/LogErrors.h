#pragma once

#include "engine/core/Log.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// For calls to others whose failure must not stop the caller.
template <class Call>
void LogErrors(Call call, const Living* context = nullptr) noexcept
{
    try
    {
        call();
    }
    catch (...)
    {
        Log::Exception(std::current_exception(), context);
    }
}

} // namespace KV
