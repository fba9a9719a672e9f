/*
 * Runs web requests on one libcurl multi handle that moves on with the frames. Start wraps a
 * request in a Transfer, enters it in the list and the multi handle, and hands out the task of its
 * Answer. Poll lets libcurl work, which fills the reply through OnHeader and OnBody, and then
 * settles what has ended. Completion, cancelling, the end of the program and the destructor all go
 * through Take, so a transfer has left both list and handle before its waiter hears of it.
 */
#include "engine/net/internal/NetworkTransfers.h"

#include "engine/async/CompletionSource.h"
#include "engine/core/Errors.h"
#include "engine/core/Text.h"
#include "engine/host/Application.h"

#include <algorithm>
#include <cstdlib>
#include <curl/curl.h>
#include <fmt/format.h>

namespace Engine
{

namespace
{

constexpr std::size_t HeaderLimit = 64 << 10;
constexpr const char* HeadersTooLarge = "The headers of the answer are too large.";
constexpr long MostRedirects = 5;

/// libcurl's word for a header that has no end.
#if LIBCURL_VERSION_NUM < 0x080600
constexpr CURLcode EndlessHeader = CURLE_OUT_OF_MEMORY;
#else
constexpr CURLcode EndlessHeader = CURLE_TOO_LARGE;
#endif

/// A proxy is of no use for this machine, but libcurl would ask it.
std::string HostsWithoutProxy()
{
    const char* given = std::getenv("no_proxy");
    if (!given) given = std::getenv("NO_PROXY");
    const std::string others = given ? given : "";
    // A lone * already exempts all hosts and has this meaning only by itself, so nothing may be
    // added to it.
    return others == "*" ? others : others + ",localhost,127.0.0.0/8,::1";
}

// A completed exchange is judged by its status, a failed one by its cause: answers or addresses
// that can't be used are DataError, and what isn't listed, such as a time-out, is ConnectionError.
HttpOutcome OutcomeOf(CURLcode result, long status)
{
    switch (result)
    {
    case CURLE_OK:
        return status >= 400 ? HttpOutcome::ProtocolError : HttpOutcome::Success;
    case CURLE_UNSUPPORTED_PROTOCOL:
    case CURLE_URL_MALFORMAT:
    case CURLE_TOO_MANY_REDIRECTS:
    case CURLE_BAD_CONTENT_ENCODING:
    case CURLE_WEIRD_SERVER_REPLY:
    // What libcurl reports when OnHeader or OnBody refuses data.
    case CURLE_WRITE_ERROR:
    case EndlessHeader:
        return HttpOutcome::DataError;
    default:
        return HttpOutcome::ConnectionError;
    }
}

} // namespace

/// One exchange. libcurl keeps pointers to it, so it stays where it is.
class NetworkTransfers::Transfer
{
public:
    Transfer(HttpRequest given, std::string place) : request(std::move(given)), place(std::move(place))
    {
        if (!easy) throw Error("There is no memory for a web request.");
        Set(CURLOPT_PRIVATE, this);
        Set(CURLOPT_URL, request.Url.c_str());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        // libcurl copies this string, so the temporary may go at the end of the line.
        Set(CURLOPT_NOPROXY, HostsWithoutProxy().c_str());
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L); // aborting doesn't wait for a name that is being looked up
        // Zero would mean no limit to libcurl, so the least is 1 ms: 30 seconds give 30000, 0
        // seconds give 1.
        Set(CURLOPT_TIMEOUT_MS, static_cast<long>(std::clamp(request.TimeoutSeconds * 1000, 1.0, 1e9)));
        Set(CURLOPT_ACCEPT_ENCODING, "");
        Set(CURLOPT_FOLLOWLOCATION, request.Method == "GET" ? 1L : 0L);
        Set(CURLOPT_MAXREDIRS, MostRedirects);
        SetMethod();
        SetHeaders();
        Set(CURLOPT_HEADERFUNCTION, &OnHeader);
        Set(CURLOPT_HEADERDATA, this);
        Set(CURLOPT_WRITEFUNCTION, &OnBody);
        Set(CURLOPT_WRITEDATA, this);
    }

    CURL* Handle() const { return easy.get(); }

    // Moves the reply out, so it can be called only once for a transfer.
    HttpReply Finish(CURLcode result)
    {
        long status = 0;
        curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
        reply.Status = static_cast<int>(status);
        reply.Outcome = OutcomeOf(result, status);
        if (result == CURLE_OK && !hasAllHeaders) // libcurl takes what breaks off there for whole
        {
            // The result changes along with the outcome, because the text of the error is chosen
            // by it below.
            result = CURLE_PARTIAL_FILE;
            reply.Outcome = HttpOutcome::ConnectionError;
        }
        // libcurl gives up on such a line by itself, before TakeHeader could name the fault.
        if (result == EndlessHeader) fault = HeadersTooLarge;
        if (result != CURLE_OK)
            reply.Error = place + ": " + (fault.empty() ? curl_easy_strerror(result) : fault);
        else if (reply.Outcome != HttpOutcome::Success)
            reply.Error = fmt::format("{}: The server answered with status {}.", place, status);
        return std::move(reply);
    }

    CompletionSource<HttpReply> Answer;
    // Its callback holds a bare pointer to this transfer, so Take resets it before the transfer
    // can go.
    Subscription Cancelling;

private:
    template <class Value>
    void Set(CURLoption option, Value value)
    {
        curl_easy_setopt(easy.get(), option, value);
    }

    void SetMethod()
    {
        // Merely naming the method HEAD would leave libcurl waiting for a body that never comes.
        if (request.Method == "HEAD") return Set(CURLOPT_NOBODY, 1L);
        if (request.Body || request.Method == "POST")
        {
            // A POST without a body is sent with an empty one, of length 0.
            if (!request.Body) request.Body.emplace();
            Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.Body->size()));
            // libcurl doesn't copy the body, so `request` must keep it unchanged until the handle
            // is gone. The size set before it lets the body contain zeros.
            Set(CURLOPT_POSTFIELDS, request.Body->data());
        }
        // Setting a body makes libcurl send a POST, so even a GET has to be named here when it has
        // one.
        if (request.Method != "GET" || request.Body) Set(CURLOPT_CUSTOMREQUEST, request.Method.c_str());
    }

    void SetHeaders()
    {
        // What libcurl would add to a body of its own accord.
        for (const char* unwanted : {"Expect", "Content-Type"})
            if (request.Body && !FindHeader(request.Headers, unwanted)) AddHeader(std::string(unwanted) + ":");
        // To libcurl "Name:" means leaving that header out, as used above; an empty value is sent
        // only when written as "Name;".
        for (const auto& [name, value] : request.Headers)
            AddHeader(value.empty() ? name + ";" : name + ": " + value);
        Set(CURLOPT_HTTPHEADER, headers.get());
    }

    void AddHeader(const std::string& line)
    {
        // The head that comes back is usually the one already owned. It is released before the
        // reset, which would otherwise free the list still in use.
        curl_slist* longer = curl_slist_append(headers.get(), line.c_str());
        (void)headers.release();
        headers.reset(longer);
    }

    // libcurl brings one whole header line at a time. Returning anything but its size ends the
    // transfer.
    static std::size_t OnHeader(const char* data, std::size_t, std::size_t size, void* self)
    {
        return static_cast<Transfer*>(self)->TakeHeader(std::string_view(data, size)) ? size : 0;
    }

    bool TakeHeader(std::string_view line)
    {
        // Not set back at a redirect: the 65536 bytes are for the headers of all answers in the
        // chain together.
        headerSize += line.size();
        if (headerSize > HeaderLimit)
        {
            fault = HeadersTooLarge;
            return false;
        }
        if (Trim(line).empty()) hasAllHeaders = true;
        if (line.starts_with("HTTP/")) // the answer after a redirect
        {
            // Only the last answer counts: when a 302 leads to a 200, the headers of the 302 are
            // dropped and the end of the new ones is awaited again.
            reply.Headers.clear();
            hasAllHeaders = false;
        }
        if (const std::size_t colon = line.find(':'); colon != std::string_view::npos)
            reply.Headers.emplace_back(line.substr(0, colon), Trim(line.substr(colon + 1)));
        return true;
    }

    static std::size_t OnBody(const char* data, std::size_t, std::size_t size, void* self)
    {
        Transfer& transfer = *static_cast<Transfer*>(self);
        // The body arrives here unpacked, so the limit holds for its real size. With a limit of 10
        // and 6 bytes held, 4 more are taken and 5 refused.
        if (transfer.reply.Body.size() + size > transfer.request.SizeLimit)
        {
            transfer.fault = "The answer is too large.";
            return 0;
        }
        transfer.reply.Body.append(data, size);
        return size;
    }

    HttpRequest request;
    const std::string place;
    HttpReply reply;
    std::string fault; // why the answer was refused
    std::size_t headerSize = 0;
    bool hasAllHeaders = false; // an empty line ends them
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers{nullptr, &curl_slist_free_all};
    // Declared last so that it is destroyed first, while the headers and the body it points to
    // still exist.
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> easy{curl_easy_init(), &curl_easy_cleanup};
};

NetworkTransfers::NetworkTransfers()
{
    // Static, since libcurl is to be started once for the whole program; later objects reuse the
    // result.
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    multi = started == CURLE_OK ? curl_multi_init() : nullptr;
    if (!multi) throw Error("The network library can't be started.");
    step = Application::Current().On(FrameStep::WindowEvents, [this] { Poll(); });
    exit = Application::Current().ExitToken().OnCancel([this] { CancelAll(); });
}

NetworkTransfers::~NetworkTransfers()
{
    step.Reset();
    // libcurl wants each handle removed before the multi handle is cleaned up.
    while (!running.empty())
        (void)Take(running.back().get());
    curl_multi_cleanup(multi);
}

Task<HttpReply> NetworkTransfers::Start(HttpRequest request, std::string place, Token token)
{
    auto starting = std::make_unique<Transfer>(std::move(request), std::move(place));
    const Task<HttpReply> task = starting->Answer.GetTask();
    // CancelAll has already run once `isOver` is set, so a newcomer would miss it and is cancelled
    // here.
    if (token.IsCancelled() || isOver)
    {
        starting->Answer.TrySetCancelled();
        return task;
    }
    Transfer* const transfer = starting.get();
    running.push_back(std::move(starting));
    curl_multi_add_handle(multi, transfer->Handle());
    // Comes last because Take expects the transfer in the list. What Take returns keeps the
    // transfer alive until its waiters have heard.
    transfer->Cancelling = token.OnCancel([this, transfer] { Take(transfer)->Answer.TrySetCancelled(); });
    return task;
}

/// Out of the list and off the network.
std::unique_ptr<NetworkTransfers::Transfer> NetworkTransfers::Take(const Transfer* transfer)
{
    // The transfer must be in the list; the result of the search is used unchecked.
    const auto place = std::ranges::find(running, transfer, &std::unique_ptr<Transfer>::get);
    std::unique_ptr<Transfer> taken = std::move(*place);
    running.erase(place);
    taken->Cancelling.Reset(); // its waiter may cancel as soon as it hears
    curl_multi_remove_handle(multi, taken->Handle());
    return taken;
}

void NetworkTransfers::CancelAll()
{
    // Set before any waiter hears, so that one who starts a new request in answer can't keep the
    // loop going.
    isOver = true;
    while (!running.empty())
        Take(running.front().get())->Answer.TrySetCancelled();
}

void NetworkTransfers::Poll()
{
    if (running.empty()) return;
    int left = 0;
    curl_multi_perform(multi, &left);
    // Who hears of an answer may start and cancel others, so the list is asked anew each time.
    while (const CURLMsg* message = curl_multi_info_read(multi, &left))
    {
        if (message->msg != CURLMSG_DONE) continue;
        // Read before Take, as removing the handle makes the message invalid.
        const CURLcode result = message->data.result;
        Transfer* transfer = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
        const std::unique_ptr<Transfer> ended = Take(transfer);
        ended->Answer.TrySetResult(ended->Finish(result));
    }
}

} // namespace Engine
