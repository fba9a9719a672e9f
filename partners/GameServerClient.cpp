/*
 * Signs a device in and calls procedures with the session it gets. Every request goes through
 * Post, which checks the address, sends, and repeats what the adapter calls transient. Call first
 * has Renew replace tokens that are about to expire, and Fill writes the new ones into the same
 * Session object, so all who hold it go on with them.
 */
#include "partners/GameServerClient.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Encoding.h"
#include "engine/data/Json.h"
#include "engine/net/HttpClient.h"
#include "partners/internal/GameServerMessages.h"

#include <array>
#include <boost/json/parse.hpp>
#include <fmt/format.h>

using namespace Engine;

namespace Partners
{

namespace
{

constexpr const char* MakesNoSense = "The game server's reply makes no sense.";
constexpr double RenewalMargin = 60; // seconds before the end of a session
constexpr std::array RetryPauses{0.5, 1.0, 2.0};

// The statuses 400 to 499 mean that the server said no. 408 (timeout) and 429 (too many requests)
// are left out, since they say nothing against the request itself.
bool IsRefusal(const ApiError& error)
{
    return error.StatusCode() >= 400 && error.StatusCode() < 500 && error.StatusCode() != 408 &&
           error.StatusCode() != 429;
}

/// What an adapter lets out is an ApiError, or becomes one.
[[noreturn]] void Throw(const std::exception_ptr& failure)
{
    try
    {
        std::rethrow_exception(failure);
    }
    catch (const ApiError&)
    {
        throw;
    }
    catch (const std::exception& error)
    {
        throw ApiError(ApiError::None, error.what(), ApiError::None, failure);
    }
}

} // namespace

ApiError::ApiError(std::int64_t statusCode, std::string message, int code, std::exception_ptr cause)
    : Error(std::move(message), std::move(cause)), statusCode(statusCode), code(code)
{}

GameServerClient::GameServerClient(std::string scheme, std::string host, int port, std::string serverKey,
                                   IHttpAdapter& adapter, bool autoRefresh)
    : address(fmt::format("{}://{}:{}", scheme, host, port)), serverKey(std::move(serverKey)), adapter(adapter),
      autoRefresh(autoRefresh)
{}

Task<std::shared_ptr<Session>> GameServerClient::AuthenticateDevice(std::string deviceSecret, bool create, Token token)
{
    const auto session = std::make_shared<Session>();
    const SignIn request{.Secret = std::move(deviceSecret), .Create = create};
    Fill(*session, co_await Post("/v1/sign-in", KeyAuthorization(), WriteJson(request, Json::Plain), token));
    co_return session;
}

Task<RpcReply> GameServerClient::Call(std::shared_ptr<Session> session, std::string id, std::string json, Token token)
{
    if (autoRefresh && Clock::Current().Uptime() > session->expires - RenewalMargin)
    {
        // A refresh token works only once on the server, so two renewals side by side would make
        // one fail. Later calls therefore wait for the task under way. Abandonable lets a
        // cancelled call stop waiting without stopping the renewal for the others.
        if (session->renewal.IsDone()) session->renewal = Renew(session);
        co_await Abandonable(session->renewal, token);
    }
    // The token is read only now, after the wait, so that a renewed one is used.
    RpcReply reply{co_await Post("/v1/call/" + id, "Bearer " + session->token, std::move(json), token)};
    boost::system::error_code fault;
    (void)boost::json::parse(reply.Payload, fault);
    if (fault) throw ApiError(ApiError::None, MakesNoSense);
    co_return reply;
}

/// Serves all calls that wait for it, so nobody's token cancels it.
Task<> GameServerClient::Renew(std::shared_ptr<Session> session)
{
    try
    {
        const Renewal request{session->refreshToken};
        Fill(*session, co_await Post("/v1/renew", KeyAuthorization(), WriteJson(request, Json::Plain), {}));
    }
    catch (const ApiError& error)
    {
        // Only a refusal means that the session is lost, and it becomes 401 whatever its status
        // was. Other failures pass unchanged, and the next call may try to renew again.
        if (!IsRefusal(error)) throw;
        throw ApiError(401, error.Sentence(), error.Code(), std::current_exception());
    }
}

void GameServerClient::Fill(Session& session, const std::string& reply)
{
    try
    {
        // Parsed as a whole before the session is touched, so an unreadable reply leaves the old
        // tokens in place.
        SignedIn signedIn = ReadJson<SignedIn>(reply, Json::Plain);
        session.userName = std::move(signedIn.User);
        session.token = std::move(signedIn.Token);
        session.refreshToken = std::move(signedIn.Refresh);
        session.expires = Clock::Current().Uptime() + signedIn.Seconds;
    }
    catch (const std::exception&)
    {
        throw ApiError(ApiError::None, MakesNoSense, ApiError::None, std::current_exception());
    }
}

// The form of HTTP's Basic scheme with the key as user and an empty password: for the key "abc" it
// encodes "abc:". CheckKey on the server builds the same text.
std::string GameServerClient::KeyAuthorization() const
{
    return "Basic " + ToBase64(serverKey + ":");
}

Task<std::string> GameServerClient::Post(std::string path, std::string authorization, std::string body, Token token)
{
    const std::optional<Url> url = Url::Parse(address);
    const bool isSafe =
        url && (url->Scheme == "https" || url->IsLoopback() || HttpClient::Current().IsServed(url->Host));
    if (!isSafe) throw ApiError(ApiError::None, "The game server is only spoken to over https.");

    const HttpHeaders headers{{"Authorization", std::move(authorization)}};
    for (std::size_t attempt = 0;; attempt++)
    {
        // Settle turns a failure into a value, because co_await can't stand in a catch block.
        // Headers and body are not moved from, as the next attempt needs them again.
        const Outcome<std::string> outcome =
            co_await Settle(adapter.Send("POST", address + path, headers, body, TimeoutSeconds, token));
        if (!outcome.IsFailed()) co_return outcome.Value();
        // Attempts 0, 1 and 2 are followed by pauses of 0.5, 1 and 2 seconds. Attempt 3 is the
        // last, so its failure is thrown however transient it is.
        if (attempt == RetryPauses.size() || !IsTransient(outcome.Failure())) Throw(outcome.Failure());
        co_await Delay(RetryPauses[attempt], token, Time::Real);
    }
}

bool GameServerClient::IsTransient(const std::exception_ptr& failure) const
{
    try
    {
        std::rethrow_exception(failure);
    }
    catch (const std::exception& error)
    {
        return adapter.IsTransient(error);
    }
}

} // namespace Partners
