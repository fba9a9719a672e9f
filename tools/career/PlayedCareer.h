#pragma once

#include "engine/async/Task.h"
#include "game/rehearsal/BotBattle.h"
#include "game/rehearsal/career/Shopper.h"

#include <vector>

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

    /// What all of it comes to.
    std::string Figures() const;

private:
    struct Battle
    {
        bool IsDuel = false, HasWon = false;
        float Aim = 0; // the share of such battles that one should win
        double Seconds = 0;
        Shopper::Wealth Owns; // after he has been shopping
        int Trophies = 0;
    };

    template <class T>
    T& Get() const
    {
        return game.Get<T>();
    }

    Task<> PlayLevelAsync();
    Task<> FightDuelAsync();
    Task<> NoteAsync(BotBattleReport report, bool isDuel, float aim);

    std::vector<Battle> Of(bool isDuel) const;
    int FindFirst(int Shopper::Wealth::* kind) const;
    std::string DescribeLosses() const;
    int FindChampionDay() const;
    int CountShopping(std::size_t from, std::size_t to) const;

    Scope& game;
    const std::shared_ptr<BotDifficultyConfig> player;
    Shopper shopper;
    const Shopper::Wealth start;
    std::vector<Battle> battles;
    std::vector<std::size_t> days; // how many battles there had been at the end of each
    std::int64_t nextDay;          // ticks of the device's clock
};

} // namespace KV
