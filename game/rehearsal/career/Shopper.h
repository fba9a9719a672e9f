#pragma once

#include "engine/async/Task.h"
#include "engine/core/Event.h"
#include "engine/inject/Scope.h"
#include "game/common/UsingEngine.h"
#include "game/core/inventory/ItemValue.h"
#include "game/meta/acquisition/ContentKey.h"

#include <limits>

namespace KV
{

/// A player between his battles: he opens his chests, buys whatever is cheapest as long as he can, drives the strongest
/// of his vehicles, and fills its slots; the others he improves once that one is complete. He never pays, and watches
/// an advert only for what he can keep.
class Shopper : public Living
{
public:
    /// `watch` is called when an advert has begun.
    explicit Shopper(Scope& game, std::function<void()> watch = {});

    /// What he has when he looks back.
    struct Wealth
    {
        int Upgrades = 0, Projectiles = 0, Vehicles = 0;

        bool operator==(const Wealth&) const = default;

        BOOST_DESCRIBE_CLASS(Wealth, (), (Upgrades, Projectiles, Vehicles), (), ())
    };

    Task<> ShopAsync();

    /// For somebody who has more of them than he needs.
    void ExchangeDiamonds();

    Wealth Owns() const;

    /// Words under Heading().
    std::string Describe() const;

    static const char* Heading();

private:
    /// The cheapest thing so far that he can pay.
    struct Choice
    {
        int Price = std::numeric_limits<int>::max();
        std::function<Task<>()> Buy;
    };

    template <class T>
    T& Get() const
    {
        return game.Get<T>();
    }

    void OpenChests();

    /// Whether there was something.
    Task<bool> BuyCheapestAsync();

    void ConsiderUpgrades(Choice& choice);
    void ConsiderVehicleStep(Choice& choice, const std::string& id);
    void ConsiderProjectileStep(Choice& choice, const std::string& id);
    void ConsiderContent(Choice& choice, const ContentKey& key);
    void Consider(Choice& choice, const ItemValue& price, std::function<Task<>()> buy) const;

    void SetUpVehicle();
    void Arm(const std::string& vehicle);

    Scope& game;
    std::function<void()> watch;
    Subscription counting;
    int earned = 0, spent = 0; // coins
    int upgrades = 0;
};

} // namespace KV
