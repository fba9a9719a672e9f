/*
 * Declares a debug page that describes the daily chests and acts on them. What it merely reads is
 * held by const reference; changes go through the service and the commands.
 */
#pragma once

#include "game/core/debug/DebugOptions.h"

namespace KV
{

class CommandsFactory;
class DailyChestsDataManager;
class DailyChestsService;
class PlayerProjectileDataManager;
class ProjectileCardsService;
class TrustedClock;

/// Lets developers earn chests, open them, and end days.
class DailyChestsDebugOptions : public DebugOptions
{
public:
    DailyChestsDebugOptions(DailyChestsService& chests, const DailyChestsDataManager& data,
                            const ProjectileCardsService& cards, const PlayerProjectileDataManager& projectiles,
                            const TrustedClock& clock, CommandsFactory& commands)
        : DebugOptions("Daily chests"), chests(chests), data(data), cards(cards), projectiles(projectiles),
          clock(clock), commands(commands)
    {}

protected:
    void AddOptions(DebugPage& page) override;

private:
    std::string Describe() const;

    // None of these are owned: they have to outlive the page, whose callbacks use them through
    // `this`.
    DailyChestsService& chests;
    const DailyChestsDataManager& data;
    const ProjectileCardsService& cards;
    const PlayerProjectileDataManager& projectiles;
    const TrustedClock& clock;
    CommandsFactory& commands;
};

} // namespace KV
