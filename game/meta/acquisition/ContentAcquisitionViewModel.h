#pragma once

#include "engine/inject/Factory.h"
#include "game/meta/acquisition/ContentAcquisitionPresentationFactory.h"
#include "game/meta/acquisition/ContentAcquisitionService.h"

namespace KV
{

/// The offer of one piece of content: what it costs, what is still in the way, and the button that gets it. Whoever
/// shows it enables it; what was begun goes on when he leaves.
///
///     const auto offer = offers.Create(ContentKey::Vehicle("Wombat"));
///     offer->Enable();
///     if (offer->CanAcquire.Value()) offer->Acquire.Execute();
class ContentAcquisitionViewModel : public ViewModel
{
public:
    using Factory = Engine::Factory<ContentAcquisitionViewModel>;

    ContentAcquisitionViewModel(ContentKey key, ContentAcquisitionService& acquisition,
                                ContentAcquisitionPresentationFactory& presentation, IAdsService& ads)
        : Key(std::move(key)), acquisition(acquisition), presentation(presentation), ads(ads)
    {}

    const ContentKey Key;

    Observable<bool> IsOwned, IsBusy, IsGateLocked, CanAcquire;
    Observable<RequirementResult> Availability;
    Observable<ContentAcquisitionAction> Action; // null until it is enabled
    Observable<ContentAcquisitionGate> Gate;     // the first that is closed, or null

    /// Also possible while the player is short of money: the attempt tells him.
    Command<> Acquire{Observable(false)};

    /// How an attempt ended, unless nobody has been looking all the time.
    ObservableEvent<RequirementResult> Completed;

    ObservableEvent<> PurchaseRefused; // for money, and the store didn't even ask

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Refresh();
    void ShowAction(const std::shared_ptr<const IRequirement>& method);
    void ReportOffer();
    Task<> AcquireAsync(Token activity);

    ContentAcquisitionService& acquisition;
    ContentAcquisitionPresentationFactory& presentation;
    IAdsService& ads;
    std::shared_ptr<const IRequirement> presentedMethod;
    bool hasReportedOffer = false;
    std::shared_ptr<const IRestriction> presentedGate;

    BOOST_DESCRIBE_CLASS(ContentAcquisitionViewModel, (ViewModel),
                         (IsOwned, IsBusy, IsGateLocked, CanAcquire, Availability, Action, Gate, Acquire, Completed,
                          PurchaseRefused),
                         (), ())
};

} // namespace KV
