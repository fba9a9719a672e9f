/*
 * Keeps an anchor, one moment known both in UTC and in device uptime, and derives the time from
 * the uptime passed since. A server's reply sets the anchor, Load restores it from the save and
 * Save moves it forward. Without an anchor the device's own clock is used. The sync loop runs in
 * the background until a reply is taken or Dispose cancels it.
 */
#include "game/core/clock/TrustedClock.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/net/HttpClient.h"
#include "game/core/events/InternetConnection.h"

#include <algorithm>

namespace KV
{

// ---- Telling the time

UtcTime TrustedClock::UtcNow() const
{
    // The offset is added here and not in GetUtcTicks, because Save stores what that returns.
    return UtcTime(TimeSpan(GetUtcTicks(UptimeTicks())) + DebugOffset);
}

TrustedClockSource TrustedClock::Source() const
{
    if (isSynced) return TrustedClockSource::Server;
    return HasAnchor() ? TrustedClockSource::Uptime : TrustedClockSource::Device;
}

std::int64_t TrustedClock::UptimeTicks()
{
    return Clock::ToTicks(Clock::Current().Uptime());
}

std::int64_t TrustedClock::GetUtcTicks(std::int64_t uptime) const
{
    if (!HasAnchor()) return Clock::Current().UtcTicks();
    // Uptime starts again from zero with the device, so a value below the anchor's betrays a
    // restart. With an anchor of UTC 1000 at uptime 500, uptime 700 gives 1200, and uptime 20
    // after a restart gives 1020.
    const bool hasRestarted = uptime < anchorUptimeTicks;
    return anchorUtcTicks + (hasRestarted ? uptime : uptime - anchorUptimeTicks);
}

// ---- Asking a server

Task<> TrustedClock::OnEntryPointLoading()
{
    Forget(SyncUntilSucceededAsync(lifetime.GetToken()), this);
    return {};
}

void TrustedClock::Dispose()
{
    lifetime.Cancel();
}

Task<> TrustedClock::SyncUntilSucceededAsync(Token token)
{
    while (!isSynced)
    {
        if (connection.IsAvailable(config.Url) && co_await TrySyncAsync(token)) co_return;
        if (!co_await UnlessCancelled(Delay(config.RetrySeconds, token, Time::Real))) co_return;
    }
}

Task<bool> TrustedClock::TrySyncAsync(Token token)
{
    try
    {
        const std::int64_t sent = UptimeTicks();
        const std::optional<HttpReply> reply = co_await UnlessCancelled(HttpClient::Current().Send(
            {.Url = config.Url, .TimeoutSeconds = static_cast<double>(config.TimeoutSeconds)}, token));
        // No reply means that the token was cancelled; the wait in the calling loop then ends it.
        if (!reply) co_return false;
        if (TakeTime(*reply, sent)) co_return true;
        Log::Warning("Server time is unavailable: " + reply->Error);
    }
    catch (const std::exception& error)
    {
        // Caught here so that a failed request costs one attempt and doesn't end the loop.
        Log::Warning(std::string("Server time request failed: ") + error.what());
    }
    co_return false;
}

/// Any reply will do, a refusal too. The server wrote the time about halfway between question and answer.
bool TrustedClock::TakeTime(const HttpReply& reply, std::int64_t sent)
{
    const bool hasAnswered = reply.Outcome == HttpOutcome::Success || reply.Outcome == HttpOutcome::ProtocolError;
    const std::string* header = hasAnswered ? reply.FindHeader("Date") : nullptr;
    const std::optional<UtcTime> time = header ? ParseWebDate(*header) : std::nullopt;
    if (!time) return false;
    anchorUptimeTicks = UptimeTicks();
    // Sent at uptime 100 and answered at 140, a server time of 5000 becomes 5020.
    anchorUtcTicks = time->time_since_epoch().count() + (anchorUptimeTicks - sent) / 2;
    isSynced = true;
    return true;
}

// ---- Across runs

void TrustedClock::Load(const SaveData& data)
{
    // An answer from this run is fresher than anything saved.
    if (isSynced) return;
    const std::int64_t saved = data.TrustedClock.AnchorUtcTicks;
    // A value out of range becomes 0, which counts as no anchor.
    anchorUtcTicks = saved > LastTick.count() ? 0 : std::max<std::int64_t>(0, saved);
    anchorUptimeTicks = std::max<std::int64_t>(0, data.TrustedClock.AnchorUptimeTicks);
}

/// Moves the anchor to this moment, so that a restart of the device loses no more than the time since the last save.
void TrustedClock::Save(SaveData& data)
{
    if (HasAnchor())
    {
        const std::int64_t uptime = UptimeTicks();
        // Must come before the uptime is replaced, since GetUtcTicks still measures from the old
        // anchor.
        anchorUtcTicks = GetUtcTicks(uptime);
        anchorUptimeTicks = uptime;
    }
    data.TrustedClock = {anchorUtcTicks, anchorUptimeTicks};
}

} // namespace KV
