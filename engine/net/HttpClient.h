#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Subscription.h"
#include "engine/net/HttpMessage.h"

#include <functional>
#include <map>
#include <memory>
#include <string>

namespace Engine
{

class NetworkTransfers;

/// Speaks with web servers while the frames go on:
///
///     HttpReply reply = co_await HttpClient::Current().Send({.Url = "https://time.example.org/"}, token);
///     if (reply.Outcome == HttpOutcome::Success) …
///
/// Failures are outcomes, never exceptions. Only http and https are spoken, and certificates are always checked. A GET
/// follows up to five redirects, other methods none.
class HttpClient
{
public:
    static HttpClient& Current();

    HttpClient();
    ~HttpClient();
    HttpClient(const HttpClient&) = delete;
    HttpClient& operator=(const HttpClient&) = delete;

    /// Cancelling aborts the transfer inside the call.
    Task<HttpReply> Send(HttpRequest request, Token token = {});

    /// Answers a request, at once or later. A plain function from HttpRequest to HttpReply will do.
    using Handler = std::function<Task<HttpReply>(HttpRequest)>;

    /// Requests to this host never leave the program: the handler has them from the next frame on. Time-outs and limits
    /// are those of the network, and go by the clock of the frames.
    Subscription Serve(std::string host, Handler handler);

    bool IsServed(std::string_view host) const;

private:
    using Hosts = std::map<std::string, std::shared_ptr<Handler>, std::less<>>; // an empty handler is served no more

    std::shared_ptr<Hosts> hosts = std::make_shared<Hosts>();
    std::unique_ptr<NetworkTransfers> transfers; // made for the first request that leaves the program
};

} // namespace Engine
