#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Errors.h"
#include "engine/core/Living.h"
#include "engine/net/HttpMessage.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace Partners
{

/// Why the game server didn't do what was asked.
class ApiError : public Engine::Error
{
public:
    static constexpr int None = -1;

    ApiError(std::int64_t statusCode, std::string message, int code = None, std::exception_ptr cause = {});

    /// Of the reply; None when there was none, or one that makes no sense.
    std::int64_t StatusCode() const { return statusCode; }

    /// The server's own number for the error, or None.
    int Code() const { return code; }

private:
    std::int64_t statusCode;
    int code;
};

/// How the client reaches the network. The program supplies it.
class IHttpAdapter
{
public:
    virtual ~IHttpAdapter() = default;

    /// Gives the body of a good reply. Everything else fails with an ApiError.
    virtual Engine::Task<std::string> Send(std::string method, std::string uri, Engine::HttpHeaders headers,
                                           std::optional<std::string> body, int timeoutSeconds,
                                           Engine::Token token) = 0;

    /// Whether the same request may well succeed a moment later.
    virtual bool IsTransient(const std::exception& error) const = 0;
};

/// A player who is signed in. The same object for as long as that lasts; the client renews what is in it.
class Session
{
public:
    /// By which other players know this one.
    const std::string& UserName() const { return userName; }

private:
    friend class GameServerClient;

    std::string userName, token, refreshToken;
    double expires = 0;     // by the device's uptime, which nobody can set
    Engine::Task<> renewal; // the one under way
};

struct RpcReply
{
    std::string Payload; // JSON
};

/// Speaks with the game server. Made with make_shared, for the sake of the tasks under way:
///
///     client = std::make_shared<GameServerClient>("https", "server.internal", 443, key, adapter);
///     session = co_await client->AuthenticateDevice(DeviceSecret::LoadOrCreate(folder), true, token);
///     RpcReply reply = co_await client->Call(session, "pvp_table", R"({"lg":2})", token);
///
/// Failures throw ApiError. What the adapter calls transient is tried again three times. A session that soon expires is
/// renewed before the call, once for all calls that wait for it; when the server refuses that, they fail with status
/// 401. Plain http goes to this machine and to served hosts only.
class GameServerClient : public Engine::Living
{
public:
    GameServerClient(std::string scheme, std::string host, int port, std::string serverKey, IHttpAdapter& adapter,
                     bool autoRefresh = true);

    /// Of each single request.
    int TimeoutSeconds = 15;

    /// `deviceSecret` is the only key to the account. With `create`, the first sign-in makes one.
    Engine::Task<std::shared_ptr<Session>> AuthenticateDevice(std::string deviceSecret, bool create,
                                                              Engine::Token token = {});

    /// Has the server run one of its procedures.
    Engine::Task<RpcReply> Call(std::shared_ptr<Session> session, std::string id, std::string json,
                                Engine::Token token = {});

private:
    Engine::Task<> Renew(std::shared_ptr<Session> session);
    Engine::Task<std::string> Post(std::string path, std::string authorization, std::string body, Engine::Token token);

    static void Fill(Session& session, const std::string& reply);
    std::string KeyAuthorization() const;
    bool IsTransient(const std::exception_ptr& failure) const;

    const std::string address, serverKey;
    IHttpAdapter& adapter;
    const bool autoRefresh;
};

} // namespace Partners
