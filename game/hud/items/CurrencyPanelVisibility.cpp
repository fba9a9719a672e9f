/*
 * Keeps a list of leases, each asking for some counters, and derives from it which are visible,
 * which have a plus and whether the panel lies on top. Adding or removing a lease computes this
 * anew, and only a difference raises the revision and the event. Whoever shows the panel then
 * answers with the revision it has laid out or with a failure, and WaitForPanelAsync waits for
 * either.
 */
#include "game/hud/items/CurrencyPanelVisibility.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIView.h"

#include <algorithm>

namespace KV
{

namespace
{

// The coroutine owns the subscription as its parameter, so the lease lasts until the delay is
// over. Unscaled time lets it end while the game is paused.
Task<> LetReadAsync(Subscription counters)
{
    co_await Delay(0.3, {}, Time::Unscaled);
}

} // namespace

CurrencyMask MaskOf(ItemType type)
{
    switch (type)
    {
    case ItemType::SoftCurrency:
        return CurrencyMask::Soft;
    case ItemType::HardCurrency:
        return CurrencyMask::Hard;
    case ItemType::Components:
        return CurrencyMask::Components;
    case ItemType::None:
        break;
    }
    return CurrencyMask::None;
}

Subscription CurrencyPanelVisibilityState::Acquire(CurrencyMask mask)
{
    return Add({.Mask = mask, .From = Asker::Flight});
}

Subscription CurrencyPanelVisibilityState::AcquireWindow(CurrencyPanelMode mode, CurrencyMask mask, bool showPlus)
{
    return Add({.Mode = mode, .Mask = mask, .Plus = showPlus ? mask : CurrencyMask::None, .From = Asker::Window});
}

Subscription CurrencyPanelVisibilityState::Add(Lease lease)
{
    lease.Id = ++lastId;
    leases.push_back(lease);
    Refresh();
    return Subscription([state = Ref(*this), id = lease.Id] {
        if (state) state->Remove(id);
    });
}

void CurrencyPanelVisibilityState::Remove(int id)
{
    const auto found = std::ranges::find(leases, id, &Lease::Id);
    const Lease lease = *found;
    leases.erase(found);
    // The reader's lease takes over the same mask before anything is computed anew, so the
    // counters don't vanish and come back in between.
    if (lease.From == Asker::Flight)
        Forget(LetReadAsync(Add({.Mask = lease.Mask, .From = Asker::Reader})), this);
    else
        Refresh();
}

void CurrencyPanelVisibilityState::Refresh()
{
    const bool isHidden = std::ranges::count(leases, CurrencyPanelMode::Hidden, &Lease::Mode) > 0;
    const auto isOfWindow = [](const Lease& lease) { return lease.From == Asker::Window; };
    // One lease that isn't a window's is enough to lie on top. An empty list counts as windows
    // only, so the panel isn't on top then.
    const bool wasOnTop = std::exchange(isOnTop, !std::ranges::all_of(leases, isOfWindow));
    CurrencyMask nextVisible = CurrencyMask::None, nextPlus = CurrencyMask::None;
    for (const Lease& lease : leases)
    {
        // With one window that hides, a second that asks for Soft and a flight that asks for Hard,
        // only Hard is left.
        if (lease.Mode == CurrencyPanelMode::Hidden || (lease.From == Asker::Window && isHidden)) continue;
        nextVisible = nextVisible | lease.Mask;
        nextPlus = nextPlus | lease.Plus;
    }
    if (nextVisible == visible.Value() && nextPlus == plus.Value() && isOnTop == wasOnTop) return;
    // Done before anybody is told, so that a listener that begins to wait doesn't get the answer
    // meant for the former state.
    isPanelReady = hasFailed = false; // the panel is tried again
    revision++;
    visible.Set(nextVisible);
    plus.Set(nextPlus);
    Changed.Raise();
}

void CurrencyPanelVisibilityState::RequestStore(ItemType type)
{
    if (Includes(plus.Value(), MaskOf(type))) StoreRequested.Raise(type);
}

Task<bool> CurrencyPanelVisibilityState::WaitForPanelAsync(Token cancellation)
{
    co_await WaitUntil([this] { return isPanelReady || hasFailed; }, cancellation);
    co_return isPanelReady;
}

void CurrencyPanelVisibilityState::MarkPanelReady(int shown)
{
    // An outdated revision doesn't count, nor does a panel without counters.
    isPanelReady = shown == revision && visible.Value() != CurrencyMask::None;
}

void CurrencyPanelVisibilityState::FailPresentation()
{
    hasFailed = true;
    isPanelReady = false;
}

void CurrencyPanelVisibility::Construct(CurrencyPanelVisibilityState& value)
{
    state = value;
    // Enabling may come before the state is there and does nothing then, so the lease is made up
    // for here.
    if (IsActive()) OnEnabled();
}

void CurrencyPanelVisibility::OnEnabled()
{
    if (state) lease = state->AcquireWindow(mode, mask, showPlus && Get<UIView>());
}

} // namespace KV
