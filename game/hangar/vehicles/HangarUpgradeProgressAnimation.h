#pragma once

#include "engine/core/Command.h"
#include "game/common/CancellationScope.h"
#include "game/hud/widgets/ProgressFillAnimation.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

namespace KV
{

/// The two fills of a vehicle's bar: how far it is on the way to its next star, and where the next step leads. It
/// follows the progress at once, but an upgrade is played: the bar fills up for each star, stays full for a moment, and
/// begins again. Where nobody shows the bar, that takes no time.
class HangarUpgradeProgressAnimation : public Living
{
public:
    using Request = std::shared_ptr<ProgressFillAnimationRequest>;

    /// The fills, from 0 to 1, and the events by which a view plays them.
    HangarUpgradeProgressAnimation(Observable<float> current, Observable<float> next,
                                   ObservableEvent<Request> playCurrent, ObservableEvent<Request> playNext)
        : current(current), next(next), playCurrent(playCurrent), playNext(playNext)
    {}

    /// An upgrade that is being played to this progress goes on.
    void Refresh(const VehicleProgress& progress, bool isOwned);

    /// At once, whatever is being played.
    void Show(const VehicleProgress& progress, bool isOwned);

    /// From what shows now.
    void Play(const VehicleProgress& progress);

private:
    struct Fills
    {
        float Current = 0, Next = 0;
    };

    static Fills FillsOf(const VehicleProgress& progress);

    Task<> PlayAsync(Token token);
    Task<> FillAsync(Fills target, bool holdFull, Token token);
    void Write(Fills fills);

    Observable<float> current, next;
    ObservableEvent<Request> playCurrent, playNext;

    VehicleProgress actual;
    bool isOwned = false;
    int shownStars = 0;
    std::optional<CancellationScope> playback;
};

} // namespace KV
