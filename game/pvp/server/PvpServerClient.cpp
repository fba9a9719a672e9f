/*
 * Calls the game server by name and reports each result as a status instead of an exception. A
 * call first checks that the server can be reached, makes the connection object once, and signs in
 * if there is no session. Session and sign in are shared by all calls: those that come during a
 * sign in wait for the same one. When the server no longer accepts a session, the call drops it
 * and tries once more with a new one.
 */
#include "game/pvp/server/PvpServerClient.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "partners/DeviceSecret.h"
#include "partners/GameServer.h"

#include <fmt/format.h>

using Partners::ApiError;

namespace KV
{

namespace
{

const Setting ServerSetting("game-server", "URL", "is the game server, in place of the one inside the program");
const Setting KeySetting("game-server-key", "KEY", "is what the game server must hear");

constexpr std::string_view InternalHost = "server.internal";

constexpr int Unauthorized = 401, RequestTimeout = 408, TooManyRequests = 429;

/// The status of an answer; None when there was none.
std::int64_t StatusOf(const std::exception_ptr& failure)
{
    try
    {
        std::rethrow_exception(failure);
    }
    catch (const ApiError& error)
    {
        return error.StatusCode();
    }
    catch (...)
    {
        return ApiError::None;
    }
}

// True when repeating the same call is of no use: 404 is rejected, while 408, 429 and 500 count as
// unavailable, like a call without any answer.
bool IsRejected(std::int64_t status)
{
    return status >= 400 && status < 500 && status != RequestTimeout && status != TooManyRequests;
}

} // namespace

// A host in the config wins; the setting is read only without one, and has the internal address as
// its default.
std::string PvpServerClient::Address() const
{
    if (!config.ServerHost.empty())
        return fmt::format("{}://{}:{}", config.ServerScheme, config.ServerHost, config.ServerPort);
    return Application::Current().Settings().Text(ServerSetting, fmt::format("https://{}", InternalHost));
}

std::string PvpServerClient::Key() const
{
    return config.ServerKey.empty() ? Application::Current().Settings().Text(KeySetting) : config.ServerKey;
}

bool PvpServerClient::IsReachable() const
{
    const std::string address = Address();
    if (address.contains(InternalHost)) Partners::GameServer::Internal();
    return connection.IsAvailable(address);
}

bool PvpServerClient::TryCreateClient()
{
    // Made once and then kept, so address, key and timeout are those of the first successful
    // attempt.
    if (client) return true;
    const std::optional<Url> url = Url::Parse(Address());
    if (!url) return false;
    client = std::make_shared<Partners::GameServerClient>(url->Scheme, url->Host, url->Port, Key(), adapter);
    client->TimeoutSeconds = config.ServerTimeoutSeconds;
    return true;
}

Task<PvpServerResponse> PvpServerClient::CallAsync(std::string rpcId, std::string payload, Token token)
{
    using enum PvpServerStatus;
    if (lifetime.IsCancelled() || token.IsCancelled()) co_return {Canceled};
    if (!IsReachable() || !TryCreateClient()) co_return {Unavailable};
    // A second round happens only after a 401 in the first; a 401 in the second is reported as
    // rejected.
    for (const bool isFirst : {true, false})
    {
        if (!co_await EnsureSessionAsync(token)) co_return {token.IsCancelled() ? Canceled : Unavailable};
        // Remembered because other calls may replace the shared session while this one waits.
        const auto used = session;
        const Outcome<Partners::RpcReply> reply = co_await Settle(client->Call(used, rpcId, payload, token));
        if (reply.HasValue()) co_return {Success, reply.Value().Payload};
        if (reply.IsCancelled()) co_return {Canceled};
        const std::int64_t status = StatusOf(reply.Failure());
        if (isFirst && status == Unauthorized)
        {
            // Cleared only if it is still the refused one. Another call may have signed in again
            // meanwhile, and its new session must survive.
            if (session == used) session = nullptr;
            continue;
        }
        Log::Warning(fmt::format("PvP server call {} failed: {} {}", rpcId, status, DescribeError(reply.Failure())));
        co_return {IsRejected(status) ? Rejected : Unavailable};
    }
    co_return {Unavailable};
}

/// The token ends only the wait of one caller.
Task<bool> PvpServerClient::EnsureSessionAsync(Token token)
{
    if (session) co_return true;
    // A new sign in starts only when the former has ended; until then all callers wait for that
    // one.
    if (signIn.IsDone()) signIn = SignInAsync();
    const std::optional<bool> isSignedIn = co_await UnlessCancelled(Abandonable(signIn, token));
    // A cancelled wait has no value and counts as not signed in. The session is checked as well,
    // since it may have been cleared again before this caller resumes.
    co_return isSignedIn.value_or(false) && session;
}

Task<bool> PvpServerClient::SignInAsync()
{
    // Settled here, so that a failure is logged once and reaches the waiting callers as false, not
    // as an exception.
    const Outcome<> end = co_await Settle(AuthenticateAsync());
    if (end.IsFailed()) Log::Warning("PvP server sign in failed: " + DescribeError(end.Failure()));
    co_return end.HasValue();
}

/// The secret of this installation is the only key to the account. The id that players see doesn't lead to it.
Task<> PvpServerClient::AuthenticateAsync()
{
    const std::string secret = Partners::DeviceSecret::LoadOrCreate(Application::Current().DataFolder());
    // Uses the client's own token: one caller who gives up must not end the sign in for the
    // others.
    session = co_await client->AuthenticateDevice(secret, true, lifetime.GetToken());
}

void PvpServerClient::Dispose()
{
    session = nullptr;
    // Ends running work that holds this token; later calls return Canceled at their first check.
    lifetime.Cancel();
}

} // namespace KV
