#pragma once

#include "engine/async/Cancellation.h"
#include "engine/core/DateTime.h"
#include "engine/inject/Roles.h"
#include "game/core/clock/TrustedClockConfig.h"
#include "game/core/save/SaveData.h"
#include "game/core/startup/IGameEntryPointLoadable.h"

namespace Engine
{
struct HttpReply;
}

namespace KV
{

class InternetConnection;

/// Where the time comes from.
enum class TrustedClockSource
{
    Server, // has answered since the game was started
    Uptime, // has answered once, and the device has counted on since
    Device  // none ever did: it is what the player has set
};
BOOST_DESCRIBE_ENUM(TrustedClockSource, Server, Uptime, Device)

/// The time that the player can't turn. Whatever counts days or runs down, offers, repairs, daily rewards, asks here.
///
/// A web server is asked once in each run. From its answer on, the device's uptime counts, and that moment is saved, so
/// a start without network goes on from there. While the device was off nothing counted: then the clock runs late, but
/// never early.
class TrustedClock : public Living, public IGameEntryPointLoadable, public ISavable, public IDisposable
{
public:
    TrustedClock(TrustedClockConfig& config, InternetConnection& connection) : config(config), connection(connection) {}

    UtcTime UtcNow() const;
    TrustedClockSource Source() const;

    /// Moves UtcNow alone, and is never saved: for developers.
    TimeSpan DebugOffset{0};

    /// After all documents, one of which may name the server.
    int Priority() const override { return 1000; }

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterMoravel; }

    /// Asks the server until it answers. Nobody waits for that.
    Task<> OnEntryPointLoading() override;

    void Load(const SaveData& data) override;
    void Save(SaveData& data) override;
    void Dispose() override;

private:
    static std::int64_t UptimeTicks();
    std::int64_t GetUtcTicks(std::int64_t uptime) const;

    bool HasAnchor() const { return anchorUtcTicks > 0; }

    Task<> SyncUntilSucceededAsync(Token token);
    Task<bool> TrySyncAsync(Token token);
    bool TakeTime(const HttpReply& reply, std::int64_t sent);

    TrustedClockConfig& config;
    InternetConnection& connection;
    CancellationSource lifetime;

    // One moment by both clocks.
    std::int64_t anchorUtcTicks = 0, anchorUptimeTicks = 0;
    bool isSynced = false; // with a server, in this run
};

} // namespace KV
