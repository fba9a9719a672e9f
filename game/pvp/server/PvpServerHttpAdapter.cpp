/*
 * Sends the requests of the game server's library through HttpClient and turns a failure into an
 * ApiError. A refusal by the server carries its HTTP status; any other failure carries
 * ApiError::None. IsTransient reads that status later to tell which errors may pass by themselves.
 */
#include "game/pvp/server/PvpServerHttpAdapter.h"

#include "engine/data/Json.h"
#include "engine/net/HttpClient.h"

#include <algorithm>
#include <boost/json/value.hpp>

using Partners::ApiError;

namespace KV
{

namespace
{

/// What the server says in the body of a refusal; where it says nothing, the body itself is the message.
ApiError ReadRefusal(const HttpReply& reply)
{
    std::string message = reply.Body;
    int code = ApiError::None;
    try
    {
        // A body that isn't a JSON object throws here, and the catch keeps the raw body as the
        // message and no code.
        const JsonValue tree = ParseTree(reply.Body);
        if (const JsonValue* said = tree.as_object().if_contains("message"); said && said->is_string())
            message = said->as_string();
        // Only a whole number counts: 5 is taken, while "5" or 5.0 leaves None.
        if (const JsonValue* number = tree.as_object().if_contains("code"); number && number->is_int64())
            code = ToInt32(static_cast<double>(number->as_int64()));
    }
    catch (const std::exception&)
    {}
    return ApiError(reply.Status, std::move(message), code);
}

} // namespace

Task<std::string> PvpServerHttpAdapter::Send(std::string method, std::string uri, HttpHeaders headers,
                                             std::optional<std::string> body, int timeoutSeconds, Token token)
{
    if (!FindHeader(headers, "Content-Type")) headers.emplace_back("Content-Type", "application/json");
    HttpReply reply = co_await HttpClient::Current().Send({.Url = std::move(uri),
                                                           .Method = std::move(method),
                                                           .Headers = std::move(headers),
                                                           .Body = std::move(body),
                                                           .TimeoutSeconds = static_cast<double>(timeoutSeconds)},
                                                          token);
    if (reply.Outcome == HttpOutcome::Success) co_return std::move(reply.Body);
    if (reply.Outcome == HttpOutcome::ProtocolError) throw ReadRefusal(reply);
    // There is no status to report here, and IsTransient counts None as worth another try.
    throw ApiError(ApiError::None, reply.Error);
}

bool PvpServerHttpAdapter::IsTransient(const std::exception& error) const
{
    const auto* refused = dynamic_cast<const ApiError*>(&error);
    // A 401 or 404 isn't among these and so is final, as is an exception of another type.
    constexpr std::array<std::int64_t, 5> statuses{ApiError::None, 500, 502, 503, 504};
    return refused && std::ranges::count(statuses, refused->StatusCode()) > 0;
}

} // namespace KV
