#pragma once

#include "engine/core/Random.h"
#include "game/rehearsal/career/CareerGame.h"

namespace KV
{

/// What the purse must have gained or lost, by kind.
using CareerBooks = OrderedMap<ItemType, std::int64_t>;

/// What a subject brings to random careers: things that the player may do, and what must hold in each state that is
/// saved.
class CareerSubject
{
public:
    virtual ~CareerSubject() = default;

    /// Does one thing, sensible or not, and tells which.
    virtual std::string Act(CareerGame& game, Random& random) = 0;

    /// Books what happened between two saves, and adds a sentence for everything that is wrong.
    virtual void Judge(const CareerGame& game, const SaveData& before, const SaveData& after, CareerBooks& books,
                       std::vector<std::string>& faults) const = 0;
};

std::unique_ptr<CareerSubject> BattlesOfCareer(); // pay, adverts, levels
std::unique_ptr<CareerSubject> GarageOfCareer();  // vehicles and projectiles
std::unique_ptr<CareerSubject> DuelsOfCareer();   // duels, repairs, leagues, and a server that fails
std::unique_ptr<CareerSubject> ShopOfCareer();    // gifts, coins for diamonds, revives
std::unique_ptr<CareerSubject> ChestsOfCareer();  // chests and cards

template <class T>
const T& OneOf(Random& random, const std::vector<T>& choices)
{
    return choices[static_cast<std::size_t>(random.Range(0, static_cast<int>(choices.size())))];
}

} // namespace KV
