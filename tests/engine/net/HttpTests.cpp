/*
 * Tests the HTTP client against a small server on a loopback socket, whose answers depend on the
 * path and are partly broken or oversized on purpose. A table compares outcome, status and body,
 * and other tests cover headers, cancelling and hosts that are served inside the program. Real
 * transfers go through FinishOnline, which pauses between steps, while served hosts need only the
 * application's own time. Each test that uses the server declares it before the application, so
 * the server is destroyed last.
 */
#include "engine/async/Waits.h"
#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/net/HttpClient.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace Engine;

namespace
{

/// A real server behind a real socket. It answers one request a connection.
class WebServer
{
public:
    WebServer() : listener(socket(AF_INET, SOCK_STREAM, 0))
    {
        // The port stays 0, so the system picks a free one, and getsockname reads it back. The
        // thread starts only once the socket listens, so the address can be used as soon as the
        // constructor returns.
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof(address);
        bind(listener, reinterpret_cast<sockaddr*>(&address), size);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        listen(listener, 8);
        port = ntohs(address.sin_port);
        thread = std::thread([this] {
            // Each connection gets its own thread, so a request that waits in /slow holds up no
            // other. The loop ends when accept fails after the shutdown.
            for (int connection; (connection = accept(listener, nullptr, nullptr)) >= 0;)
                connections.emplace_back([this, connection] { Serve(connection); });
        });
    }

    ~WebServer()
    {
        // The order matters: the flag lets /slow return, and the shutdown wakes accept. The
        // accepting thread appends to connections, so it is joined before they are walked. The
        // socket is closed last, when nobody uses its number any more.
        isOver = true;
        shutdown(listener, SHUT_RDWR);
        thread.join();
        for (std::thread& connection : connections)
            connection.join();
        close(listener);
    }

    std::string Address(std::string_view path) const { return fmt::format("http://127.0.0.1:{}{}", port, path); }

private:
    void Serve(int connection)
    {
        std::string request;
        char part[4096];
        // Reads up to the blank line that ends the headers and does not wait for a body, so /echo
        // is sure to contain only the request line and the headers.
        while (request.find("\r\n\r\n") == std::string::npos)
        {
            const ssize_t size = recv(connection, part, sizeof(part), 0);
            if (size <= 0) break;
            request.append(part, static_cast<std::size_t>(size));
        }
        const std::string answer = Answer(request);
        // A client that has aborted or hit a limit may have closed its end. Without the flag,
        // sending to it could raise SIGPIPE and end the whole test program.
        send(connection, answer.data(), answer.size(), MSG_NOSIGNAL);
        close(connection);
    }

    std::string Answer(const std::string& request)
    {
        // For "GET /hello HTTP/1.1" the first space is at 3 and the second at 10, so 10 - 3 - 1 =
        // 6 characters from 4 on give "/hello". For an empty request the unsigned sums wrap around
        // to an empty path, which ends in the 404.
        const std::size_t space = request.find(' ');
        const std::string path = request.substr(space + 1, request.find(' ', space + 1) - space - 1);
        const auto reply = [](std::string_view status, std::string_view headers, std::string_view body) {
            return fmt::format("HTTP/1.1 {}\r\n{}Content-Length: {}\r\n\r\n{}", status, headers, body.size(), body);
        };
        const auto redirect = [&](std::string_view to) {
            return reply("302 Found", fmt::format("Location: {}\r\n", to), "");
        };
        if (path == "/hello") return reply("200 OK", "X-Said: yes\r\n", "hello");
        if (path == "/echo") return reply("200 OK", "", request);
        if (path == "/torn") return "HTTP/1.1 200 OK\r\nContent-Le";
        // Promises ten bytes and sends five; closing the connection is what reveals the gap.
        if (path == "/half") return "HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhello";
        if (path == "/pieces")
            return "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n5\r\nhello\r\n0\r\nX-Sum: 1\r\n\r\n";
        // 5 << 20 is 5242880 equal characters, which pack into a small body, so the size shows
        // only while unpacking.
        if (path == "/bomb") return reply("200 OK", "Content-Encoding: gzip\r\n", ToGZip(std::string(5 << 20, 'x')));
        if (path == "/headers") return reply("200 OK", "X: " + std::string(70'000, 'x') + "\r\n", "");
        if (path == "/header") return reply("200 OK", "X: " + std::string(200'000, 'x') + "\r\n", "");
        if (path == "/file") return redirect("file:///etc/passwd");
        if (path == "/moved") return redirect("/hello");
        // Counts down by one digit: /hop/5 leads to '5' - '1' = 4, and /hop/1 to /hello. The digit
        // is thus the number of redirects, and only a single digit works.
        if (path.starts_with("/hop/"))
            return redirect(path == "/hop/1" ? "/hello" : fmt::format("/hop/{}", path[5] - '1'));
        // Holds the answer back until the server is destroyed, so a request for it can end earlier
        // only on the client's side.
        while (path == "/slow" && !isOver)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return reply("404 Not Found", "", "");
    }

    std::atomic<bool> isOver = false;
    const int listener;
    int port = 0;
    std::vector<std::thread> connections;
    std::thread thread;
};

/// Steps don't make the network faster, so there are real pauses between them.
template <class T>
T FinishOnline(Application& application, Task<T> task)
{
    // Has no limit of its own, so a request that never ends would keep the test here.
    while (!task.IsDone())
    {
        application.Step(0.001);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return task.Result();
}

TEST(HttpClient, TellsHowAnExchangeEnded)
{
    setenv("http_proxy", "http://127.0.0.1:9", 1); // must not be asked for this machine
    const WebServer server;
    Application application;

    // The status is 0 where no answer arrived, and otherwise the last one received, even if the
    // exchange failed later: half a body still says 200. A redirected POST is not followed, so its
    // 302 counts as a success.
    const struct
    {
        std::string_view Name;
        HttpRequest Request;
        HttpOutcome Outcome;
        int Status;
        std::string_view Body;
    } cases[] = {
        {"fetched", {server.Address("/hello")}, HttpOutcome::Success, 200, "hello"},
        {"in pieces, with a header behind them", {server.Address("/pieces")}, HttpOutcome::Success, 200, "hello"},
        {"half a body", {server.Address("/half")}, HttpOutcome::ConnectionError, 200, "hello"},
        {"half the headers", {server.Address("/torn")}, HttpOutcome::ConnectionError, 200, ""},
        {"no such page", {server.Address("/none?key=secret")}, HttpOutcome::ProtocolError, 404, ""},
        {"five redirects", {server.Address("/hop/5")}, HttpOutcome::Success, 200, "hello"},
        {"six redirects", {server.Address("/hop/6")}, HttpOutcome::DataError, 302, ""},
        {"a redirected post", {.Url = server.Address("/moved"), .Method = "POST"}, HttpOutcome::Success, 302, ""},
        {"a redirect to a file", {server.Address("/file")}, HttpOutcome::DataError, 302, ""},
        {"nobody there", {"http://127.0.0.1:9/?key=secret"}, HttpOutcome::ConnectionError, 0, ""},
        {"too late", {.Url = server.Address("/slow"), .TimeoutSeconds = 0.05}, HttpOutcome::ConnectionError, 0, ""},
        {"a small file that unpacks to a large one", {server.Address("/bomb")}, HttpOutcome::DataError, 200, ""},
        {"large headers", {server.Address("/headers")}, HttpOutcome::DataError, 200, ""},
        {"an endless header", {server.Address("/header")}, HttpOutcome::DataError, 200, ""},
        {"another protocol", {"file:///etc/passwd"}, HttpOutcome::DataError, 0, ""},
        {"no address", {"http://"}, HttpOutcome::DataError, 0, ""},
        {"a header that smuggles another one",
         {.Url = server.Address("/hello"), .Headers = {{"X-First", "a\r\nX-Second: b"}}},
         HttpOutcome::DataError,
         0,
         ""},
    };

    for (const auto& [name, request, outcome, status, body] : cases)
    {
        const HttpReply reply = FinishOnline(application, HttpClient::Current().Send(request));
        EXPECT_EQ(reply.Outcome, outcome) << name << ": " << reply.Error;
        EXPECT_EQ(reply.Status, status) << name;
        // An empty expectation means that the body is not compared.
        if (!body.empty()) EXPECT_EQ(reply.Body, body) << name;
        EXPECT_EQ(reply.Error.empty(), outcome == HttpOutcome::Success) << name;
        // Two of the failing addresses carry key=secret, and the error text must not repeat it.
        EXPECT_EQ(reply.Error.find("secret"), std::string::npos) << reply.Error;
    }
    // The environment belongs to the whole process, so later tests would otherwise inherit the
    // proxy.
    unsetenv("http_proxy");
}

TEST(HttpClient, SendsWhatItIsGivenAndFindsHeadersInAnyLetterCase)
{
    const WebServer server;
    Application application;
    const HttpReply said = FinishOnline(application, HttpClient::Current().Send({server.Address("/hello")}));
    // Stops the test here if the header is missing, because the next line dereferences the result.
    ASSERT_TRUE(said.FindHeader("x-said"));
    EXPECT_EQ(*said.FindHeader("x-said"), "yes");

    const HttpReply echo = FinishOnline(
        application,
        HttpClient::Current().Send(
            {.Url = server.Address("/echo"), .Method = "POST", .Headers = {{"X-First", "1"}}, .Body = "{}"}));
    // The body is the request as the server received it, so these checks see what was really sent.
    EXPECT_TRUE(echo.Body.starts_with("POST /echo HTTP/1.1\r\n")) << echo.Body;
    EXPECT_NE(echo.Body.find("\r\nX-First: 1\r\n"), std::string::npos) << echo.Body;
    // The client sends a body without adding a content type of its own.
    EXPECT_EQ(echo.Body.find("Content-Type"), std::string::npos) << echo.Body;
}

TEST(HttpClient, AbortsATransferInsideTheCallThatCancelsIt)
{
    const WebServer server;
    Application application;
    CancellationSource impatient;
    const Task<HttpReply> cancelled = HttpClient::Current().Send({server.Address("/slow")}, impatient.GetToken());
    const Task<HttpReply> abandoned = HttpClient::Current().Send({server.Address("/slow")});
    // Gives both transfers time to get under way; /slow keeps them open.
    for (int i = 0; i < 20; i++)
        application.Step(0.001);
    impatient.Cancel();
    // Checked without another step, so Cancel itself must have ended the task. The other request
    // has no token and goes on until the application quits.
    EXPECT_TRUE(cancelled.IsCancelled());
    EXPECT_FALSE(abandoned.IsDone());
    // A token that is already cancelled ends the request inside Send.
    EXPECT_TRUE(HttpClient::Current().Send({server.Address("/hello")}, impatient.GetToken()).IsCancelled());
    application.Quit();
    application.Step(0.001);
    EXPECT_TRUE(abandoned.IsCancelled());
}

TEST(HttpClient, AnswersServedHostsInsideTheProgramOnTheClockOfTheFrames)
{
    Application application;
    HttpClient& client = HttpClient::Current();
    // Taking the closure and the request by value copies both into the coroutine, where they
    // outlive the call that started it and stay valid across co_await.
    Subscription served = client.Serve("server.internal", [](this auto, HttpRequest request) -> Task<HttpReply> {
        const Url url = *Url::Parse(request.Url);
        if (url.Path == "/slow") co_await Delay(20);
        if (url.Path == "/broken") throw std::runtime_error("The server stumbled.");
        co_return HttpReply{.Status = url.Path == "/none" ? 404 : 200, .Body = url.Query};
    });

    const Task<HttpReply> quick = client.Send({"https://server.internal/quick?a=1"});
    // Even a served host never answers inside Send; it takes a step.
    EXPECT_FALSE(quick.IsDone());
    application.Step(0.1);
    EXPECT_EQ(quick.Result().Body, "a=1");
    EXPECT_EQ(application.Finish(client.Send({"https://server.internal/none"})).Outcome, HttpOutcome::ProtocolError);
    {
        // The handler's exception reaches the client only as status 500, while its text goes to
        // the log captured here.
        LogCapture log;
        EXPECT_EQ(application.Finish(client.Send({"https://server.internal/broken"})).Status, 500);
        EXPECT_TRUE(log.Contains("stumbled"));
    }
    // The handler would take 20 seconds and the request allows 10, so it must give up after 10
    // seconds of the application's clock. The tolerance leaves room for the length of a step.
    const double start = application.Services().Get<Clock>().Now();
    const HttpReply late =
        application.Finish(client.Send({.Url = "https://server.internal/slow", .TimeoutSeconds = 10}));
    EXPECT_EQ(late.Outcome, HttpOutcome::ConnectionError);
    EXPECT_NEAR(application.Services().Get<Clock>().Now() - start, 10, 0.1);

    // Sent while the host is still served, which then ends before any step. The request must
    // finish with an error instead of waiting forever.
    const Task<HttpReply> unanswered = client.Send({"https://server.internal/quick"});
    served.Reset();
    EXPECT_FALSE(client.IsServed("server.internal"));
    EXPECT_EQ(application.Finish(unanswered).Outcome, HttpOutcome::ConnectionError);
}

} // namespace
