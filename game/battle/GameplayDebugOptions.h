#pragma once

#include "engine/inject/Lazy.h"
#include "game/battle/GameplayRoster.h"
#include "game/core/debug/DebugOptions.h"

namespace KV
{

class GameplaySystem;

/// Ends the battle of this moment one way or the other. Destruction takes the ordinary road.
class GameplayDebugOptions : public DebugOptions
{
public:
    GameplayDebugOptions(GameplayRoster& roster, Lazy<GameplaySystem> gameplay)
        : DebugOptions("Battle"), roster(roster), gameplay(std::move(gameplay))
    {}

protected:
    void AddOptions(DebugPage& page) override;

private:
    void Destroy(const std::vector<Ref<GameEntityScope>>& entities) const;

    GameplayRoster& roster;
    Lazy<GameplaySystem> gameplay;
};

} // namespace KV
