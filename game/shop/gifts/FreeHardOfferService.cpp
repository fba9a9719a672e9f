/*
 * Gives out the daily diamonds, one claim at a time. Evaluate brings the day up to date and says
 * whether a gift of the asked kind can be taken. ClaimAsync goes through it, marks the service
 * busy and starts TakeAsync, which runs the advert where one is needed and ends in Grant. Until
 * OnEntryPointLoading has run, and again after Dispose, Refresh does nothing and Evaluate refuses.
 */
#include "game/shop/gifts/FreeHardOfferService.h"

#include "engine/async/Combine.h"
#include "game/core/clock/TrustedClock.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/requirements/RequirementsExecutor.h"
#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/save/SavedChange.h"

#include <limits>

namespace KV
{

namespace
{

constexpr std::string_view Source = "shop_free_hard";
constexpr std::string_view SaveFailed = "Free hard offer state was applied, but saving failed: {0}";

} // namespace

FreeHardOfferService::FreeHardOfferService(FreeHardOfferDataManager& data, InventoryStorage& inventory,
                                           const RequirementsExecutor& requirements, PersistenceManager& persistence,
                                           const RestrictionsProcessor& restrictions, const TrustedClock& clock)
    : data(data), inventory(inventory), requirements(requirements), persistence(persistence),
      restrictions(restrictions), clock(clock)
{
    // The same requirement is tested by Evaluate and carried out by TakeAsync, so both ask about
    // one placement.
    advert->Placement = Placement;
}

Task<> FreeHardOfferService::OnEntryPointLoading()
{
    // Has to come before Refresh, which returns at once while this is false.
    isStarted = true;
    Refresh();
    return {};
}

void FreeHardOfferService::Tell()
{
    Changed.RaiseEach("Free hard offer presentation failed to refresh: {0}");
}

void FreeHardOfferService::Refresh()
{
    if (!isStarted || lifetime.IsCancelled() || clock.Source() == TrustedClockSource::Device) return;
    {
        SavedChange change(persistence, SaveFailed);
        // Evaluate comes here each time, mostly with nothing new. Then nothing is saved and
        // Changed stays silent, so a listener may evaluate again without starting another round.
        if (!data.RefreshPeriod(clock.UtcNow())) return change.LeaveUnsaved();
    }
    Tell();
}

void FreeHardOfferService::ResetPeriod()
{
    // Emptied first: Refresh then finds the next end, saves and tells.
    data.ExpirePeriod();
    Refresh();
}

bool FreeHardOfferService::IsAvailable() const
{
    return isStarted && !lifetime.IsCancelled() && restrictions.IsPassed(data.Config().ActivityRestrictions);
}

TimeSpan FreeHardOfferService::UntilReset() const
{
    return data.NextReset() - clock.UtcNow();
}

bool FreeHardOfferService::CanGrant() const
{
    const ItemData* purse = inventory.TryGetItemData(ItemType::HardCurrency);
    const int amount = data.Config().RewardAmount;
    // Subtracting from the limit can't overflow, since amount is at least 1 here: for a gift of 5
    // the purse may hold up to 2147483642.
    return purse && amount >= 1 && std::numeric_limits<int>::max() - amount >= purse->Quantity.Value();
}

RequirementResult FreeHardOfferService::Evaluate(bool isRewarded)
{
    Refresh();
    if (!isStarted || lifetime.IsCancelled() || !CanGrant()) return RequirementResult::Unavailable;
    if (!IsAvailable()) return RequirementResult::Restricted;
    if (isBusy) return RequirementResult::Busy;
    // Only one kind is open at a time. With 1 free gift left the advert is restricted; with 0 left
    // the free claim is.
    if (isRewarded == (data.FreeClaimsRemaining() > 0)) return RequirementResult::Restricted;
    if (!isRewarded) return RequirementResult::Succeeded;
    return data.RewardedClaimsRemaining() > 0 ? requirements.Evaluate(advert.get()) : RequirementResult::Restricted;
}

bool FreeHardOfferService::HasAlert()
{
    return Evaluate(false) == RequirementResult::Succeeded || Evaluate(true) == RequirementResult::Succeeded;
}

Task<int> FreeHardOfferService::ClaimAsync(bool isRewarded, Token wait)
{
    // Nothing is awaited between this check and the flag, so a second claim can't slip in between
    // them.
    if (Evaluate(isRewarded) != RequirementResult::Succeeded) co_return 0;
    isBusy = true;
    Tell();
    const Task<int> claim = Finally(TakeAsync(isRewarded), [this] {
        isBusy = false;
        Tell();
    });
    // The token ends this wait alone. The claim runs on to its Finally, and the service stays busy
    // until then.
    co_return co_await Abandonable(claim, std::move(wait));
}

Task<int> FreeHardOfferService::TakeAsync(bool isRewarded)
{
    const int amount = data.Config().RewardAmount; // as it was promised
    if (isRewarded)
    {
        const RequirementResult watched =
            co_await requirements.ExecuteAsync(advert, std::string(Source), lifetime.GetToken());
        if (watched != RequirementResult::Succeeded || lifetime.IsCancelled()) co_return 0;
    }
    // Asked again, as the purse may have filled up during the advert.
    co_return CanGrant() ? Grant(isRewarded, amount) : 0;
}

/// A day that has begun during the advert counts this gift.
int FreeHardOfferService::Grant(bool isRewarded, int amount)
{
    const SavedChange change(persistence, SaveFailed, inventory);
    inventory.Add(ItemType::HardCurrency, amount, Source);
    // Has to come before RecordClaim. If the day ended with 2 claims used, they are cleared and
    // this one makes 1; the other way round, 3 would be cleared to 0 and this gift would go
    // uncounted.
    Refresh();
    data.RecordClaim(isRewarded);
    return amount;
}

} // namespace KV
