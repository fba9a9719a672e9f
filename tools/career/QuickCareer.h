#pragma once

#include "engine/core/Random.h"
#include "game/rehearsal/career/CareerGame.h"
#include "game/rehearsal/career/Shopper.h"

namespace KV
{

/// A player whose battles are won and lost by chance, a hundred in a second.
class QuickCareer
{
public:
    QuickCareer() { Enter(); }

    void Fight(bool hasWon);

    /// The game starts again.
    void Restart();

    CareerGame Game;

    Shopper& Player() { return *shopper; }

private:
    void Enter();

    std::optional<Shopper> shopper;
    int battles = 0;
};

} // namespace KV
