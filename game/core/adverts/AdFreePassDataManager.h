#pragma once

#include "game/core/MetaChangeNotifications.h"
#include "game/core/clock/TrustedClock.h"
#include "game/core/save/SaveData.h"

namespace KV
{

/// A span of time in which no advert is shown, and rewards are granted without one. It ends without an event, since
/// only time passes: ask whenever it matters.
class AdFreePassDataManager : public Living, public ISavable, public MetaChangeNotifications
{
public:
    explicit AdFreePassDataManager(const TrustedClock& clock) : clock(clock) {}

    bool IsActive() const { return clock.UtcNow() < expiry; }

    /// Zero while there is none.
    TimeSpan Remaining() const { return std::max(TimeSpan(0), expiry - clock.UtcNow()); }

    /// Only by a server's time is a day a day: the clock may jump ahead when it hears from one.
    bool CanBegin() const { return clock.Source() == TrustedClockSource::Server; }

    bool CanExtend(TimeSpan duration) const;

    /// A running pass grows at its end. False when the calendar ends before.
    bool TryExtend(TimeSpan duration);

    void Reset();

    void Load(const SaveData& data) override;

    void Save(SaveData& data) override { data.AdFreePass.ExpiresAtUtcTicks = expiry.time_since_epoch().count(); }

private:
    UtcTime GetStart() const { return std::max(clock.UtcNow(), expiry); }

    const TrustedClock& clock;
    UtcTime expiry;
};

} // namespace KV
