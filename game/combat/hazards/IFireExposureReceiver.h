#pragma once

namespace KV
{

class CombatActionContext;

/// Goes off when flames reach it.
class IFireExposureReceiver
{
public:
    virtual ~IFireExposureReceiver() = default;

    /// Nobody is asked to burn who wouldn't.
    virtual bool ReactsToFire() const = 0;

    virtual void OnFireExposure(const CombatActionContext& action) = 0;
};

} // namespace KV
