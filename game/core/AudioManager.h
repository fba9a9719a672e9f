#pragma once

#include "engine/core/Living.h"
#include "engine/core/OrderedSet.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Silences the game while somebody asks for it: during start-up, or under an advert.
class AudioManager : public Living
{
public:
    void PauseAll(const Living& holder);

    /// Sounds are heard again once no holder is left.
    void UnpauseAll(const Living& holder);

private:
    OrderedSet<int> pauseHolders; // their instance ids
};

} // namespace KV
