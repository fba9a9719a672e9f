#pragma once

#include "engine/async/Task.h"
#include "engine/core/Event.h"
#include "engine/core/Observable.h"
#include "engine/core/Subscription.h"
#include "engine/inject/Roles.h"
#include "engine/scene/Component.h"
#include "game/core/inventory/ItemValue.h"

#include <vector>

namespace KV
{

/// Any of the currencies.
enum class CurrencyMask
{
    None = 0,
    Soft = 1,
    Hard = 2,
    SoftAndHard = 3,
    Components = 4,
    All = 7
};
BOOST_DESCRIBE_ENUM(CurrencyMask, None, Soft, Hard, SoftAndHard, Components, All)

constexpr CurrencyMask operator|(CurrencyMask a, CurrencyMask b)
{
    return static_cast<CurrencyMask>(static_cast<int>(a) | static_cast<int>(b));
}

/// None for what isn't a currency.
CurrencyMask MaskOf(ItemType type);

constexpr bool Includes(CurrencyMask mask, CurrencyMask part)
{
    return (static_cast<int>(mask) & static_cast<int>(part)) != 0;
}

enum class CurrencyPanelMode
{
    Shown,
    Hidden
};
BOOST_DESCRIBE_ENUM(CurrencyPanelMode, Shown, Hidden)

/// Decides which counters of the currency panel are seen: those for which anybody asks. A window that hides the panel
/// overrules other windows, but not what is about to fly there.
class CurrencyPanelVisibilityState : public Living
{
public:
    /// For icons that fly: the panel lies above all else and takes no touches, until the subscription ends and for a
    /// moment after that, so that one can read the sum, whatever comes next.
    Subscription Acquire(CurrencyMask mask);

    /// For a window. `showPlus`: the counters lead to the shop.
    Subscription AcquireWindow(CurrencyPanelMode mode, CurrencyMask mask, bool showPlus);

    const ReadOnly<CurrencyMask>& VisibleCurrencies() const { return visible; }

    const ReadOnly<CurrencyMask>& PlusCurrencies() const { return plus; }

    /// While icons fly there, and for that moment.
    bool IsOnTop() const { return isOnTop; }

    /// Any of these three is different.
    Event<> Changed;

    /// The player wants more of a currency whose counter has a plus sign.
    void RequestStore(ItemType type);
    Event<ItemType> StoreRequested;

    /// Until the counters that are asked for lie in their places. False when the panel can't be shown.
    Task<bool> WaitForPanelAsync(Token cancellation);

    // For who shows the panel.

    int Revision() const { return revision; }

    /// The panel shows what was wanted at that revision.
    void MarkPanelReady(int shown);
    void FailPresentation();

private:
    enum class Asker
    {
        Window,
        Flight,
        Reader // of what has just flown there
    };

    struct Lease
    {
        int Id = 0;
        CurrencyPanelMode Mode = CurrencyPanelMode::Shown;
        CurrencyMask Mask = CurrencyMask::None, Plus = CurrencyMask::None;
        Asker From = Asker::Window;
    };

    Subscription Add(Lease lease);
    void Remove(int id);
    void Refresh();

    std::vector<Lease> leases;
    Observable<CurrencyMask> visible{CurrencyMask::None}, plus{CurrencyMask::None};
    bool isOnTop = false, isPanelReady = false, hasFailed = false;
    int lastId = 0, revision = 0;
};

/// On a window: which counters it shows, or that it wants none.
///
///     "CurrencyPanelVisibility": { "Mask": "SoftAndHard" }
class CurrencyPanelVisibility : public Component
{
public:
    CurrencyPanelMode mode = CurrencyPanelMode::Shown;
    CurrencyMask mask = CurrencyMask::None;
    bool showPlus = false;

    void Construct(CurrencyPanelVisibilityState& value);
    void OnEnabled() override;

    void OnDisabled() override { lease.Reset(); }

private:
    Ref<CurrencyPanelVisibilityState> state;
    Subscription lease;

    BOOST_DESCRIBE_CLASS(CurrencyPanelVisibility, (Component), (mode, mask, showPlus), (), ())
};

} // namespace KV
