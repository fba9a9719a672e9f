#pragma once

#include "game/combat/shots/ShootingConfig.h"

#include <array>

namespace KV
{

/// Switches between the ways in which a finger's motion becomes aim, and keeps the values of each.
class AimProcessingChoice
{
public:
    explicit AimProcessingChoice(ShootingConfig& config) : config(config) {}

    static std::vector<std::string> Names();

    /// -1 when the present one is none of these.
    int Selected() const;

    /// Comes back as it was left; the first time, with its defaults.
    void Select(int index);

private:
    static constexpr std::size_t KindCount = 6;

    ShootingConfig& config;
    std::array<std::shared_ptr<IPlayerAimProcessingConfig>, KindCount> aimProcessingConfigs;
};

} // namespace KV
