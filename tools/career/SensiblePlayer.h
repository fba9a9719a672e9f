#pragma once

#include "game/rehearsal/career/CareerGame.h"

namespace KV
{

/// Wins or loses, and after each battle buys whatever is cheapest, as long as he can. He drives the strongest of his
/// vehicles and fills its slots.
class SensiblePlayer
{
public:
    SensiblePlayer();

    void Play(bool wins);

    /// A line of the table.
    std::string Sum() const;

    static const char* Heading();

private:
    void OpenChest();
    void GoShopping();
    bool BuyCheapest();
    void SetUpVehicle();

    CareerGame game;
    Subscription counting;
    int battles = 0, earned = 0, spent = 0; // coins
};

} // namespace KV
