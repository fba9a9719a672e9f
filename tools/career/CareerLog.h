#pragma once

#include "game/rehearsal/career/Shopper.h"

#include <span>

namespace KV
{

struct CareerBattle
{
    int Day = 0; // from 1
    std::string Place;
    bool IsDuel = false, HasWon = false;
    double Strength = 1;  // his combat power beside that of all opponents together
    float Difficulty = 0; // how good the level's opponents were made for him, from 0 to 1
    float Aim = 0;        // the share of such battles that one should win
    double Seconds = 0;
    Shopper::Wealth Owns; // after he has been shopping
    int Trophies = 0;

    bool WasWeaker() const { return Strength < 1; }

    BOOST_DESCRIBE_CLASS(CareerBattle, (),
                         (Day, Place, IsDuel, HasWon, Strength, Difficulty, Aim, Seconds, Owns, Trophies), (), ())
};

/// All battles of a player, in their order.
struct CareerLog
{
    Shopper::Wealth Start;
    std::vector<CareerBattle> Battles;

    std::vector<CareerBattle> Of(bool isDuel) const;

    BOOST_DESCRIBE_CLASS(CareerLog, (), (Start, Battles), (), ())
};

/// What several careers of the same kind come to, in a few lines: of most things the middle one, and the worst where
/// nobody may fare worse.
std::string DescribeCareers(std::span<const CareerLog> careers);

/// How battles went in each place, a line each.
std::string DescribePlaces(std::span<const CareerLog> careers);

/// Where and against whom each player has lost most levels in a row.
std::string DescribeDefeats(std::span<const CareerLog> careers);

} // namespace KV
