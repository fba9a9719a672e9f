#pragma once

#include "engine/async/Cancellation.h"
#include "engine/inject/Roles.h"
#include "game/core/adverts/RewardedRequirement.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/shop/gifts/FreeHardOfferDataManager.h"
#include "game/shop/gifts/IShopAlertSource.h"

namespace KV
{

class InventoryStorage;
class PersistenceManager;
class RequirementsExecutor;
class RestrictionsProcessor;
class TrustedClock;

/// Gives away the diamonds of the day: those for nothing first, then those for adverts. Whoever has no clock that can
/// be trusted keeps his day until he has one.
class FreeHardOfferService : public Living, public IGameEntryPointLoadable, public IShopAlertSource, public IDisposable
{
public:
    static constexpr AdsPlacement Placement = AdsPlacement::FreeHardOffer;

    FreeHardOfferService(FreeHardOfferDataManager& data, InventoryStorage& inventory,
                         const RequirementsExecutor& requirements, PersistenceManager& persistence,
                         const RestrictionsProcessor& restrictions, const TrustedClock& clock);

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    Task<> OnEntryPointLoading() override;

    /// The shop shows it.
    bool IsAvailable() const;

    const FreeHardOfferDataManager& Data() const { return data; }

    /// May be negative.
    TimeSpan UntilReset() const;

    bool IsBusy() const { return isBusy; }

    /// Whether the next gift could be taken: for nothing, or for an advert, which has to be ready.
    RequirementResult Evaluate(bool isRewarded);

    /// How many diamonds the player has got; 0 when he got none. The claim goes on when its caller waits no longer: a
    /// watched advert pays.
    Task<int> ClaimAsync(bool isRewarded, Token wait);

    /// A new day begins now: for developers.
    void ResetPeriod();

    bool HasAlert() override;

    /// Gifts were taken, or a day has begun.
    Event<> Changed;

    void Dispose() override { lifetime.Cancel(); }

private:
    void Refresh();
    bool CanGrant() const;
    Task<int> TakeAsync(bool isRewarded);
    int Grant(bool isRewarded, int amount);
    void Tell();

    FreeHardOfferDataManager& data;
    InventoryStorage& inventory;
    const RequirementsExecutor& requirements;
    PersistenceManager& persistence;
    const RestrictionsProcessor& restrictions;
    const TrustedClock& clock;
    std::shared_ptr<RewardedRequirement> advert = std::make_shared<RewardedRequirement>();
    bool isStarted = false, isBusy = false;
    CancellationSource lifetime;
};

} // namespace KV
