/*
 * Sends a web request along one of two ways. Send refuses what can't be sent, then looks for the
 * host among those served inside the program: a handler found there is asked through AskServed,
 * and the rest goes to NetworkTransfers, made on first need. Serve fills the shared table of
 * hosts, and the subscription it returns takes the entry out again. Failures come back as outcomes
 * in the reply, while cancelling through the caller's token ends the task as cancelled.
 */
#include "engine/net/HttpClient.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/host/Application.h"
#include "engine/net/internal/NetworkTransfers.h"

#include <algorithm>

namespace Engine
{

namespace
{

/// Why a request can't be sent as it stands; empty when it can.
std::string FindFault(const HttpRequest& request, const std::optional<Url>& url)
{
    const auto isWord = [](const std::string& text) {
        return !text.empty() &&
               std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c) || c == '-' || c == '_'; });
    };
    if (!url) return "The address of a web request is no address.";
    if (url->Scheme != "http" && url->Scheme != "https") return "Only http and https are spoken.";
    if (!isWord(request.Method)) return "The method of the request is no word.";
    // A line break in a value would begin another header, and a zero would end the text early
    // where it is passed on as a C string.
    for (const auto& [name, value] : request.Headers)
        if (!isWord(name) || value.find_first_of(std::string_view("\r\n\0", 3)) != std::string::npos)
            return "A header of the request would break its line.";
    return {};
}

HttpReply Failed(HttpOutcome outcome, const std::string& place, std::string_view fault)
{
    return {.Outcome = outcome, .Error = place.empty() ? std::string(fault) : place + ": " + std::string(fault)};
}

/// An answer from inside the program, held to the rules of the network.
HttpReply Checked(HttpReply reply, std::size_t limit, const std::string& place)
{
    // The size is judged first, so a reply that is too large becomes a DataError whatever its
    // status, and loses status and body.
    if (reply.Body.size() > limit) return Failed(HttpOutcome::DataError, place, "The answer is too large.");
    if (reply.Outcome == HttpOutcome::Success && reply.Status == 0) reply.Status = 200;
    if (reply.Status >= 400)
    {
        reply.Outcome = HttpOutcome::ProtocolError;
        reply.Error = place + ": The server answered with status " + ToText(reply.Status) + ".";
    }
    return reply;
}

// Holds its own copies of the handler and the request, so the original handler may be emptied
// while this call still runs.
Task<HttpReply> Call(HttpClient::Handler handler, HttpRequest request)
{
    co_return co_await handler(std::move(request));
}

Task<HttpReply> AskServed(std::shared_ptr<HttpClient::Handler> handler, HttpRequest request, std::string place,
                          Token token)
{
    // Read now, because the request is moved away below.
    const std::size_t limit = request.SizeLimit;
    CancellationSource patience = CancellationSource::Linked({token});
    patience.CancelAfter(request.TimeoutSeconds, Time::Real);
    co_await NextFrame(token, Phase::Initialization);
    // The subscription may have ended during the wait for the frame, so the handler is looked at
    // only here.
    if (!*handler) co_return Failed(HttpOutcome::ConnectionError, place, "Nobody answers there.");

    const Outcome<HttpReply> outcome =
        co_await Settle(Abandonable(Call(*handler, std::move(request)), patience.GetToken()));
    // The caller's token cancels `patience` as well, so it has to be asked first: after this line
    // a cancelled `patience` means that the time ran out.
    token.ThrowIfCancelled();
    if (outcome.HasValue()) co_return Checked(outcome.Value(), limit, place);
    if (patience.IsCancelled()) co_return Failed(HttpOutcome::ConnectionError, place, "No answer came in time.");
    if (outcome.IsCancelled()) co_return Failed(HttpOutcome::ConnectionError, place, "The connection was lost.");
    // An exception of the handler goes to the log; the caller sees status 500, which Checked turns
    // into a ProtocolError.
    Log::Exception(outcome.Failure());
    co_return Checked({.Status = 500}, limit, place);
}

} // namespace

HttpClient& HttpClient::Current()
{
    return Application::Current().Shared<HttpClient>();
}

HttpClient::HttpClient() = default;
HttpClient::~HttpClient() = default;

Task<HttpReply> HttpClient::Send(HttpRequest request, Token token)
{
    const std::optional<Url> url = Url::Parse(request.Url);
    std::string place = url ? url->Host + url->Path : std::string();
    if (const std::string fault = FindFault(request, url); !fault.empty())
        return Failed(HttpOutcome::DataError, place, fault);

    if (const auto host = hosts->find(url->Host); host != hosts->end())
        return AskServed(host->second, std::move(request), std::move(place), std::move(token));
    if (!transfers) transfers = std::make_unique<NetworkTransfers>();
    return transfers->Start(std::move(request), std::move(place), std::move(token));
}

Subscription HttpClient::Serve(std::string host, Handler handler)
{
    const auto served = std::make_shared<Handler>(std::move(handler));
    hosts->insert_or_assign(host, served);
    // Emptying the handler also reaches requests that hold it and still wait for their frame. The
    // entry is erased only while it is this one: if the host was served anew, ending the older
    // subscription leaves the newer handler in place. The weak pointer lets the subscription
    // outlive the client.
    return Subscription([hosts = std::weak_ptr(hosts), host = std::move(host), served] {
        *served = nullptr;
        const std::shared_ptr<Hosts> known = hosts.lock();
        if (known && known->contains(host) && known->at(host) == served) known->erase(host);
    });
}

bool HttpClient::IsServed(std::string_view host) const
{
    return hosts->contains(host);
}

} // namespace Engine
