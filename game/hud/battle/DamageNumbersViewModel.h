#pragma once

#include "engine/async/Task.h"
#include "engine/core/Command.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/combat/impacts/EntityCombatAttribution.h"

#include <map>
#include <tuple>

namespace KV
{

class GameCamera;
class GameEntityScope;

/// A number that flies up where something was hit.
class DamageNumberViewModel : public ViewModel
{
public:
    DamageNumberViewModel(int value, Vec2 screenPosition, float distanceToCamera)
        : Value(value), ScreenPosition(screenPosition), DistanceToCamera(distanceToCamera)
    {}

    Observable<int> Value;
    const Vec2 ScreenPosition; // pixels from the bottom left
    const float DistanceToCamera;

private:
    BOOST_DESCRIBE_CLASS(DamageNumberViewModel, (ViewModel), (Value), (), ())
};

/// Tells of each blow that takes health, with the damage that was asked for. What a projectile does on its way through
/// armour waits for its next hit on the same entity, and both are one number.
class DamageNumbersViewModel : public ViewModel
{
public:
    DamageNumbersViewModel(std::span<const Ref<GameEntityScope>> entities, const GameCamera& camera,
                           float passThroughHold)
        : entities(entities.begin(), entities.end()), camera(camera), passThroughHold(passThroughHold)
    {}

    ObservableEvent<std::shared_ptr<DamageNumberViewModel>> SpawnRequested;

protected:
    void OnEnabled() override;

    void OnDisabled() override { waiting.clear(); }

private:
    using Key = std::tuple<int, std::int64_t, int>; // the entity, the action, and what did the harm

    struct Number
    {
        int Damage = 0;
        Vec3 Position; // of the latest hit
    };

    void Take(int target, const EntityDamageApplication& blow);
    Task<> ShowAfterHold(Key key, std::shared_ptr<Number> number, Token activity);
    void Show(const Number& number);

    std::vector<Ref<GameEntityScope>> entities;
    const GameCamera& camera;
    float passThroughHold; // seconds
    std::map<Key, std::shared_ptr<Number>> waiting;

    BOOST_DESCRIBE_CLASS(DamageNumbersViewModel, (ViewModel), (SpawnRequested), (), ())
};

} // namespace KV
