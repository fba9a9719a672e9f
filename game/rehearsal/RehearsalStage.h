#pragma once

#include "engine/data/Assets.h"
#include "game/app/GameTypes.h"
#include "game/rehearsal/BattleScript.h"

#include <functional>

namespace KV
{

/// What all rehearsals of an application share: the game's types and authored data.
class RehearsalStage
{
public:
    RehearsalStage();

private:
    GameTypes types;
    std::unique_ptr<Assets> assets;
};

class Rehearsal;

struct Performance
{
    std::string Story;
    std::string Outcome;             // "PlayerWon by Elimination"; "left" when there is none
    std::vector<std::string> Faults; // what should never happen
    int Turns = 0;
    double Seconds = 0;
};

/// Who wants to see more than the result.
struct Audience
{
    std::function<void(const std::string&)> HearLine; // of the story, at once
    std::function<void(Rehearsal&)> TakeSeats;        // before the beginning
};

/// Plays a script from its beginning to its end, under the eyes of a referee.
Performance Perform(const BattleScript& script, const Audience& audience = {});

} // namespace KV
