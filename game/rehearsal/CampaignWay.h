#pragma once

#include "game/battle/GameplayRoster.h"
#include "game/rehearsal/Thumb.h"

#include <functional>

namespace KV
{

/// The way through a level of the campaign or a duel, as a thumb goes it: start, shots until somebody is dead, result,
/// on. What a hand points at, it touches.
class CampaignWay : public Living
{
public:
    /// Hears where the player is: "start", "turn", "shot", "revive", "result", and before a duel "tanks" and
    /// "opponent"; the control that a lesson asks for; the name of a window that he leaves.
    using Listener = std::function<void(std::string_view stage)>;

    CampaignWay(Token token, Listener listener, TouchHabit habit = {})
        : token(token), thumb(token, habit), listener(std::move(listener))
    {}

    /// From the start screen to the tap that leads to the next level.
    Task<> PlayLevelAsync();

    /// To the start screen, through lessons, chests and offers. The very first battle begins without one.
    Task<> ReachStartAsync();

    /// From the start screen, or from where the last duel has ended, until the player is back among his tanks.
    Task<> PlayDuelAsync();

    /// Of the level that lies open.
    static const GameplayRoster& Roster();

private:
    Task<bool> PressAsync(Ref<UIView> view, std::string button);
    Task<bool> FollowHandAsync();
    Task<> LeaveAsync(Ref<UIView> window);
    Task<> FightAsync();
    Task<bool> IsOverAsync();
    Task<> TakeTurnAsync();

    Token token;
    Thumb thumb;
    Listener listener;
};

} // namespace KV
