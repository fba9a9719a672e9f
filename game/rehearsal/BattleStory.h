#pragma once

#include "game/rehearsal/Rehearsal.h"

#include <string>
#include <vector>

namespace KV
{

/// Tells a battle, a line for each thing that happened. It sees what any listener can see, and nothing else:
///
///       2.10  turn 1     Player fires, action 1
///       4.12  action 1   Opponent 1: 60 to 25, direct
class BattleStory
{
public:
    explicit BattleStory(Rehearsal& rehearsal);

    std::string Text() const;

    /// Hears each line when it is written.
    std::function<void(const std::string&)> OnLine;

    void Tell(const std::string& topic, const std::string& text);

private:
    void FollowBattle();
    void FollowFinger();
    void FollowEntity(const Ref<GameEntityScope>& entity);
    void TellMoment(BattleMoment moment);
    std::string Turn() const;

    Rehearsal& rehearsal;
    std::vector<std::string> lines;
    std::vector<Subscription> subscriptions, inBattle;
};

} // namespace KV
