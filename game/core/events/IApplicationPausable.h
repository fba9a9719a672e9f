#pragma once

namespace KV
{

/// Hears when the program is put away, and when it is back.
class IApplicationPausable
{
public:
    virtual ~IApplicationPausable() = default;
    virtual void OnApplicationPause(bool isPaused) = 0;
};

} // namespace KV
