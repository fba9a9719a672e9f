#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Random.h"
#include "game/common/UsingEngine.h"

#include <string>

namespace KV
{

/// Somebody who plays the running game, at times with a plan, at times with a clumsy thumb.
class SoakPlayer : public Living
{
public:
    explicit SoakPlayer(Random& random) : random(random) {}

    /// Until it is cancelled.
    Task<> PlayAsync(Token token);

    /// What isn't part of the game but lies over it: he reads it, and presses anything.
    void LeaveDialogs();

    /// Whether he has got nowhere for longer than any advert or battle takes.
    bool IsStuck() const;

    /// The last place that he has reached, and the windows that are open.
    std::string Where() const;

    int Levels() const { return levels; }

private:
    void Note(std::string_view stage);

    Random& random;
    std::string lastStage = "start of the game";
    double lastProgress = 0, lastResult = 0;
    int levels = 0;
};

} // namespace KV
