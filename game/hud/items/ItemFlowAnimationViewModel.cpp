/*
 * Runs one flight of icons at a time and lets its progress release a reserved quantity of an item.
 * Prepare makes the reservation; PlayAsync and LaunchAsync both go through FlyAsync, which takes
 * it over and raises Play with a request. Reports that come back through the request move Progress
 * and the reservation together. The source in playing stands for the current flight, so one that
 * was replaced can tell and leaves the state of its successor alone.
 */
#include "game/hud/items/ItemFlowAnimationViewModel.h"

#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/async/Waits.h"

#include <algorithm>

namespace KV
{

namespace
{

int CountIcons(int quantity, const ItemConfig& config)
{
    if (quantity == 0) return 0;
    const int perIcon = config.QuantityPerFlowItem;
    // With 10 per icon, 45 makes 4 icons, and 5 would make 0 but is raised to 1. A perIcon of 0
    // also gives 1 instead of a division by zero. MaxFlowItems caps the result last.
    return std::min(std::max(perIcon == 0 ? 0 : quantity / perIcon, 1), config.MaxFlowItems);
}

} // namespace

// Members are initialised in the order of their declaration, so FlowTargetElementId still reads
// the parameter before it is moved into the field. Declaring the field item above it would break
// this.
ItemFlowAnimationViewModel::ItemFlowAnimationViewModel(FlowTargetRegistry& targets, std::shared_ptr<ItemViewModel> item,
                                                       CurrencyPanelVisibilityState& panel)
    : FlowTargetElementId(std::string(EnumName(item->Data.Type))), targets(targets), item(std::move(item)), panel(panel)
{}

void ItemFlowAnimationViewModel::Prepare(int quantity)
{
    Cancel();
    prepared = item->ReserveQuantity(quantity);
    data = {CountIcons(quantity, item->Data.Config), item->Data.Config.DefaultIcon.Load()};
    Progress.Set(0);
}

// Reserves nothing, so the flight that follows moves only Progress.
void ItemFlowAnimationViewModel::Prepare(const FlowAnimationData& next)
{
    Cancel();
    data = next;
    Progress.Set(0);
}

Task<> ItemFlowAnimationViewModel::PlayAsync(Token wait)
{
    return Abandonable(FlyAsync(nullptr), std::move(wait));
}

Task<> ItemFlowAnimationViewModel::LaunchAsync(Token wait)
{
    const auto spawned = std::make_shared<CompletionSource<>>();
    // The flight goes on when the wait is given up; the callback shares ownership of the source
    // and can still complete it later.
    Forget(FlyAsync([spawned] { spawned->TrySetResult(); }), this);
    co_await Abandonable(spawned->GetTask(), wait);
    co_await NextFrame(wait);
}

void ItemFlowAnimationViewModel::Cancel()
{
    // Replaced before the cancelling, so whatever that sets off already finds another flight's
    // token in playing.
    CancellationSource flight = std::exchange(playing, {});
    ReleasePrepared();
    IsPlaying.Set(false);
    flight.Cancel();
}

Task<> ItemFlowAnimationViewModel::FlyAsync(std::function<void()> spawned)
{
    const std::shared_ptr<ItemQuantityReservation> reservation = std::move(prepared);
    Cancel(); // only now: it would release what this flight brings
    const Token flight = playing.GetToken();
    Progress.Set(0);
    IsPlaying.Set(true);
    co_await Finally(UnlessCancelled(FlyToPanelAsync(reservation, spawned, flight)),
                     [this, reservation, spawned, flight] {
                         if (reservation) reservation->Dispose();
                         if (flight == playing.GetToken()) IsPlaying.Set(false);
                         // Icons may never have appeared, and LaunchAsync would wait for them
                         // forever. TrySetResult allows for the second call.
                         if (spawned) spawned();
                     });
}

Task<> ItemFlowAnimationViewModel::FlyToPanelAsync(std::shared_ptr<ItemQuantityReservation> reservation,
                                                   std::function<void()> spawned, Token flight)
{
    // Declared outside the block, so that it is held for the whole flight and not just while the
    // panel is awaited.
    Subscription counter;
    if (Counter() != CurrencyMask::None && data.Count > 0)
    {
        counter = panel->Acquire(Counter());
        if (!co_await panel->WaitForPanelAsync(flight)) co_return;
    }
    const auto report = [this, reservation, flight](float share) {
        // A late report must not move the Progress that the next flight has set back to 0.
        if (flight.IsCancelled()) return;
        Progress.Set(share);
        if (reservation) reservation->SetProgress(share);
    };
    const auto request =
        std::make_shared<ItemFlowAnimationRequest>(targets, ItemFlow{.Data = data,
                                                                     .Source = FlowSourceElementId.Value(),
                                                                     .Target = FlowTargetElementId.Value(),
                                                                     .ProgressChanged = report,
                                                                     .Spawned = spawned,
                                                                     .Until = flight});
    Play.Raise(request);
    co_await request->Completion();
    // Fills up whatever the last report left open.
    report(1);
}

CurrencyMask ItemFlowAnimationViewModel::Counter() const
{
    return item && panel ? MaskOf(item->Data.Type) : CurrencyMask::None;
}

} // namespace KV
