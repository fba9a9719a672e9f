#pragma once

#include "engine/async/Task.h"
#include "game/rehearsal/BotBattle.h"
#include "tools/career/CareerLog.h"

namespace KV
{

/// Somebody plays the running game for weeks, with real battles, but without windows. Each day brings six levels of the
/// campaign and four duels, and after each battle he spends what he has.
class PlayedCareer : public Living
{
public:
    PlayedCareer(Scope& game, std::shared_ptr<BotDifficultyConfig> player);

    Task<> PlayDayAsync();

    static std::string Heading();

    /// A line.
    std::string LastDay() const;

    const CareerLog& Log() const { return log; }

private:
    template <class T>
    T& Get() const
    {
        return game.Get<T>();
    }

    Task<> PlayLevelAsync();
    Task<> FightDuelAsync();

    /// `battle` has what the report doesn't say.
    Task<> NoteAsync(BotBattleReport report, CareerBattle battle);

    Scope& game;
    const std::shared_ptr<BotDifficultyConfig> player;
    Shopper shopper;
    CareerLog log;
    int day = 1;
    std::int64_t nextDay; // ticks of the device's clock
};

} // namespace KV
