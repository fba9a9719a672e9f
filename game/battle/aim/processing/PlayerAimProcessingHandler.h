#pragma once

#include "engine/core/Living.h"
#include "engine/core/Math.h"
#include "game/combat/shots/PlayerAimProcessingConfig.h"

#include <optional>
#include <typeinfo>

namespace KV
{

/// Does what one kind of configuration asks. Drags are in heights of the canvas, times in seconds.
class IPlayerAimProcessingHandler
{
public:
    virtual ~IPlayerAimProcessingHandler() = default;

    virtual const std::type_info& ConfigType() const = 0;
    virtual Vec2 Process(const IPlayerAimProcessingConfig& config, Vec2 rawDelta, float deltaTime) = 0;

    /// Forgets the stroke.
    virtual void Reset() = 0;
};

/// Base of those that remember a stroke: it ends when the finger rests for a while, and when the settings change.
template <class Config>
class PlayerAimProcessingHandler : public Living, public IPlayerAimProcessingHandler
{
public:
    const std::type_info& ConfigType() const final { return typeid(Config); }

    Vec2 Process(const IPlayerAimProcessingConfig& config, Vec2 rawDelta, float deltaTime) final
    {
        const auto& wanted = static_cast<const Config&>(config);
        if (!settings || !(*settings == wanted))
        {
            Reset();
            settings = wanted;
        }
        if (rawDelta != Vec2())
        {
            hasStroke = true;
            return Filter(wanted, rawDelta, deltaTime + std::exchange(idleDuration, 0.f));
        }
        if (!hasStroke) return {};
        idleDuration += std::max(deltaTime, 0.f);
        if (idleDuration >= std::max(wanted.IdleResetDuration, 0.f)) Reset();
        return {};
    }

    void Reset() final
    {
        hasStroke = false;
        idleDuration = 0;
        ForgetStroke();
    }

protected:
    /// `duration` is the time since the finger moved last; that of the frame when a stroke begins.
    virtual Vec2 Filter(const Config& config, Vec2 delta, float duration) = 0;
    virtual void ForgetStroke() = 0;

private:
    std::optional<Config> settings;
    bool hasStroke = false;
    float idleDuration = 0;
};

} // namespace KV
