#pragma once

#include "engine/ui/binding/ViewModel.h"
#include "game/combat/wind/IWindState.h"

namespace KV
{

/// To which side shells are pushed, and how much. It shows on levels that can be windy, also while they are calm.
class WindIndicatorViewModel : public ViewModel
{
public:
    explicit WindIndicatorViewModel(const IWindState& wind);

    ReadOnly<bool> IsVisible;
    ReadOnly<float> LeftYawDegrees, RightYawDegrees, MaximumYawDegrees;

private:
    BOOST_DESCRIBE_CLASS(WindIndicatorViewModel, (ViewModel),
                         (IsVisible, LeftYawDegrees, RightYawDegrees, MaximumYawDegrees), (), ())
};

} // namespace KV
