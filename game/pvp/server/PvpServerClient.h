#pragma once

#include "engine/inject/Roles.h"
#include "game/common/CancellationScope.h"
#include "game/core/events/InternetConnection.h"
#include "game/pvp/PvpConfig.h"
#include "game/pvp/server/PvpServerHttpAdapter.h"

namespace KV
{

enum class PvpServerStatus
{
    Success,
    Unavailable, // there was no way to ask, or it may go better another time
    Rejected,    // the server won't do this
    Canceled
};

struct PvpServerResponse
{
    PvpServerStatus Status = PvpServerStatus::Success;
    std::string Payload = {}; // the reply, in JSON; empty without success
};

/// The one door to the server where players' vehicles are exchanged. It signs in by itself, once for all who call at
/// the same time, and again when the server has forgotten the session. Whatever goes wrong is a status.
class PvpServerClient : public Living, public IDisposable
{
public:
    PvpServerClient(const PvpConfig& config, const InternetConnection& connection, PvpServerHttpAdapter& adapter)
        : config(config), connection(connection), adapter(adapter)
    {}

    /// Whether it is worth trying. The server inside the program is there without any network.
    bool IsReachable() const;

    /// Has the server run one of its procedures on a payload in JSON.
    Task<PvpServerResponse> CallAsync(std::string rpcId, std::string payload, Token token);

    void Dispose() override;

private:
    /// The one that the publisher's document names, or that of the program's settings. Empty without a server.
    std::string Address() const;
    std::string Key() const;

    bool TryCreateClient();
    Task<bool> EnsureSessionAsync(Token token);
    Task<bool> SignInAsync();
    Task<> AuthenticateAsync();

    const PvpConfig& config;
    const InternetConnection& connection;
    PvpServerHttpAdapter& adapter;
    std::shared_ptr<Partners::GameServerClient> client; // from the first call on
    std::shared_ptr<Partners::Session> session;         // while the player is signed in
    Task<bool> signIn;                                  // the last one
    CancellationScope lifetime;
};

} // namespace KV
