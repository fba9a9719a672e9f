/*
 * Counts who holds a view model enabled, and ties subscriptions and a cancellation source to that
 * time.
 */
#include "engine/ui/binding/ViewModel.h"

namespace Engine
{

void ViewModel::Enable()
{
    if (holders++ > 0) return;
    activity.reset();
    OnEnabled();
}

void ViewModel::Disable()
{
    // The count is already 0 when `OnDisabled` runs, so `WhileEnabled` drops what it is given
    // there.
    if (holders == 0 || --holders > 0) return;
    const Pin self(*this, "ViewModel::Disable");
    subscriptions.clear();
    if (activity) activity->Cancel();
    OnDisabled();
}

void ViewModel::WhileEnabled(Subscription subscription)
{
    if (IsEnabled()) subscriptions.push_back(std::move(subscription));
}

Token ViewModel::Activity()
{
    if (!activity)
    {
        activity.emplace();
        // Whoever asks while disabled gets a token that is already cancelled.
        if (!IsEnabled()) activity->Cancel();
    }
    return activity->GetToken();
}

} // namespace Engine
