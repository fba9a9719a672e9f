#pragma once

#include "game/core/remote/IRemoteDataSource.h"

#include <string>

namespace KV
{

/// Base of settings from afar that are a single number.
class RemoteIntProvider : public IRemoteDataSource<int>
{
public:
    /// Always true: a number is never missing.
    bool TryPullRemoteData(int& value) const;
};

/// Base of those that are a text.
class RemoteStringProvider : public IRemoteDataSource<std::string>
{
public:
    /// Whether there is any.
    bool TryPullRemoteData(std::string& value) const;
};

} // namespace KV
