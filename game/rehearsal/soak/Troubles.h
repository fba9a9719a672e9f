#pragma once

#include "engine/core/Random.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What a game has to live with: the running application's partners, network, disk and clock behave as they like.
class Troubles
{
public:
    /// Begins or ends one of them.
    void Change(Random& random);

    /// From now on everything works.
    void End();

    /// Then errors about saves are true.
    bool WasDiskAway() const { return wasDiskAway; }

private:
    void SetDisk(bool isThere);

    bool wasDiskAway = false;
};

} // namespace KV
