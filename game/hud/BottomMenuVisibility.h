#pragma once

#include "engine/core/Living.h"
#include "engine/core/Observable.h"
#include "game/common/UsingEngine.h"

#include <set>

namespace KV
{

/// Windows that show the menu bar may need its room for a while.
class BottomMenuVisibility : public Living
{
public:
    const ReadOnly<bool>& IsHidden() const { return isHidden; }

    /// Until the same requester takes it back.
    void Hide(const Living& requester)
    {
        requesters.insert(&requester);
        isHidden.Set(true);
    }

    void Unhide(const Living& requester)
    {
        requesters.erase(&requester);
        isHidden.Set(!requesters.empty());
    }

private:
    std::set<const Living*> requesters; // compared, never used
    Observable<bool> isHidden{false};
};

} // namespace KV
