/*
 * Builds the values of a status panel from one or more entities, as observables that keep
 * following their sources. JoinAll folds one property over the entities, and the constructor uses
 * it for names, picture, power and health. The percentage is derived from the joined totals, not
 * from the percentages of single entities. The player's panel is the same with a single entity,
 * plus fuel and life.
 */
#include "game/hud/battle/EntityStatusViewModel.h"

#include "engine/core/Text.h"
#include "game/battle/GameplayRoster.h"
#include "game/battle/drive/TankController.h"
#include "game/battle/drive/VehicleFuel.h"
#include "game/combat/entities/EntityHealth.h"
#include "game/combat/entities/EntityIdentityData.h"
#include "game/combat/entities/GameEntityScope.h"

#include <array>
#include <cmath>

namespace KV
{

namespace
{

/// Joins what `part` finds of each entity, two by two; it follows all of them.
template <class T, class Part, class Join>
ReadOnly<T> JoinAll(std::span<const Ref<GameEntityScope>> entities, Part part, Join join)
{
    // Starts from an empty value, which is also the result without entities: an empty name, 0 or
    // no picture. Each round wraps the result so far, so the order of the entities is the order of
    // the join.
    ReadOnly<T> all = Observable<T>(T());
    for (const Ref<GameEntityScope>& entity : entities)
        all = Combine(join, all, part(*entity));
    return all;
}

ReadOnly<std::shared_ptr<Sprite>> PictureOf(GameEntityScope& entity)
{
    return Map(entity.Resolve<EntityIdentityData>().Avatar, SpriteOf);
}

std::string JoinNames(const std::string& names, const std::string& name)
{
    // Blank names leave no stray comma: "Ann", " " and "Bo" give "Ann, Bo".
    if (Trim(name).empty()) return names;
    return names.empty() ? name : names + ", " + name;
}

} // namespace

EntityStatusViewModel::EntityStatusViewModel(std::span<const Ref<GameEntityScope>> entities,
                                             std::shared_ptr<EmojiBubbleViewModel> emojiBubble)
    : Name(JoinAll<std::string>(
          entities, [](GameEntityScope& entity) { return entity.Resolve<EntityIdentityData>().Name; }, JoinNames)),
      Avatar(JoinAll<std::shared_ptr<Sprite>>(
          entities, PictureOf, [](const auto& first, const auto& next) { return first ? first : next; })),
      CombatPower(JoinAll<int>(
          entities, [](GameEntityScope& entity) { return entity.Resolve<EntityIdentityData>().CombatPower(); },
          std::plus<int>())),
      CurrentHealth(JoinAll<int>(
          entities, [](GameEntityScope& entity) { return entity.Resolve<EntityHealth>().CurrentHealth(); },
          std::plus<int>())),
      MaxHealth(JoinAll<int>(
          entities, [](GameEntityScope& entity) { return entity.Resolve<EntityHealth>().MaxHealth(); },
          std::plus<int>())),
      HealthPercents(Combine(CalculateHealthPercents, CurrentHealth, MaxHealth)), EmojiBubble(std::move(emojiBubble))
{}

float EntityStatusViewModel::CalculateHealthPercents(int current, int max)
{
    // Rounding up keeps 1 of 300 at 1 percent instead of 0, and shows 199 of 200 as 100. Totals of
    // 50 out of 400 give 13. A maximum of 0 gives 0 without dividing.
    return max > 0 ? static_cast<float>(std::ceil(current * 100.0 / max)) : 0;
}

// The one-element array is temporary, which is enough because the base reads the span only while
// it is being built.
PlayerStatusViewModel::PlayerStatusViewModel(const Ref<VehicleScope>& player,
                                             std::shared_ptr<EmojiBubbleViewModel> emojiBubble)
    : EntityStatusViewModel(std::array{Ref<GameEntityScope>(player)}, std::move(emojiBubble)),
      CurrentFuel(player->Resolve<VehicleFuel>().CurrentFuel()), MaxFuel(player->Resolve<VehicleFuel>().MaxFuel()),
      IsOutOfFuel(Map(CurrentFuel, [](float fuel) { return fuel <= 0; })),
      IsAlive(player->Resolve<EntityHealth>().IsAlive()),
      OutOfFuelMovementAttempted(player->Resolve<TankController>().OutOfFuelMovementAttempted())
{}

} // namespace KV
