#pragma once

#include "engine/ui/UIFrame.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Tells that a server can't be reached, and goes by itself.
class NoInternetPopup : public Popup<ViewModel>
{
public:
    /// Seconds until then.
    float AutoCloseDelay() const { return autoCloseDelay; }

private:
    float autoCloseDelay = 2;

    BOOST_DESCRIBE_CLASS(NoInternetPopup, (UIView), (), (), (autoCloseDelay))
};

} // namespace KV
