#pragma once

#include "engine/core/Observable.h"
#include "game/common/UsingEngine.h"

#include <typeinfo>

namespace KV
{

/// The way from a loaded campaign level to its battle, for those who wait there with the player: menus and lessons.
/// A service of the level.
class IPreBattle
{
public:
    virtual ~IPreBattle() = default;

    /// The level waits for the player's start.
    virtual const ReadOnly<bool>& IsPreBattleReady() const = 0;

    /// Once, and only while that is so; otherwise nothing happens.
    virtual void RequestStart() = 0;

    /// The class of the window in which the player waits.
    virtual const std::type_info& StartWindow() const = 0;
};

} // namespace KV
