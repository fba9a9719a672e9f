#pragma once

#include "engine/ui/binding/ViewModel.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// A figure that upgrades raise: what it is now, and what the next step adds.
class UpgradeStatViewModel : public ViewModel
{
public:
    Observable<float> Value, Increase;
    Observable<bool> ShowIncrease;
    ObservableEvent<> Upgraded;

    void Refresh(float value, float increase, bool showUpgradePreview)
    {
        Value.Set(value);
        Increase.Set(increase);
        ShowIncrease.Set(showUpgradePreview);
    }

    /// After an upgrade, with the value before it.
    void NotifyUpgrade(float previousValue)
    {
        if (previousValue < Value.Value()) Upgraded.Raise();
    }

    BOOST_DESCRIBE_CLASS(UpgradeStatViewModel, (ViewModel), (Value, Increase, ShowIncrease, Upgraded), (), ())
};

} // namespace KV
