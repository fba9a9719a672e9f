#pragma once

#include "engine/core/Observable.h"
#include "game/core/AvatarConfig.h"

namespace KV
{

/// Who an entity is to the player.
class EntityIdentityData : public Living
{
public:
    EntityIdentityData(int index, bool isPlayer, ReadOnly<std::string> name,
                       ReadOnly<std::shared_ptr<AvatarConfig>> avatar, int combatPower)
        : Name(std::move(name)), Avatar(std::move(avatar)), index(index), isPlayer(isPlayer), combatPower(combatPower)
    {}

    /// 0 is the player, opponents follow in the order in which they came.
    int Index() const { return index; }

    bool IsPlayer() const { return isPlayer; }

    const ReadOnly<std::string> Name;
    const ReadOnly<std::shared_ptr<AvatarConfig>> Avatar;

    const ReadOnly<int>& CombatPower() const { return combatPower; }

    /// The player has changed the vehicle before the battle.
    void ApplyPreBattleCombatPower(int value) { combatPower.Set(value); }

private:
    int index;
    bool isPlayer;
    Observable<int> combatPower;
};

} // namespace KV
