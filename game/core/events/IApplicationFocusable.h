#pragma once

namespace KV
{

/// Hears when the player turns to another program, and when he comes back.
class IApplicationFocusable
{
public:
    virtual ~IApplicationFocusable() = default;
    virtual void OnApplicationFocus(bool hasFocus) = 0;
};

} // namespace KV
