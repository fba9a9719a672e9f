#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/host/Folders.h"
#include "engine/host/Program.h"
#include "partners/GameServer.h"

#include <cstdio>
#include <httplib.h>
#include <mutex>

using namespace Engine;

namespace
{

constexpr const char* Usage = R"(The game server for several games on this machine.
    game-server [--data FOLDER] [--key KEY] [--port N]      tells the setting by which games reach it
)";

const Setting KeySetting("key", "KEY", "must be known by the games");
const Setting PortSetting("port", "N", "is where it listens, in place of any free one");

HttpRequest Translate(const httplib::Request& request, std::string body)
{
    return {.Url = "http://127.0.0.1" + request.target,
            .Method = request.method,
            .Headers = HttpHeaders(request.headers.begin(), request.headers.end()),
            .Body = std::move(body)};
}

/// False as soon as it is too large, also for one that comes in chunks and doesn't tell how many.
bool TryReadBody(const httplib::ContentReader& read, std::string& body)
{
    constexpr std::size_t limit = 1 << 20;
    return read([&](const char* data, std::size_t size) {
        if (body.size() + size > limit) return false;
        body.append(data, size);
        return true;
    });
}

int Run(const Settings& given)
{
    if (!given.Words().empty()) return WronglyUsed;
    const int wanted = ToInt32(given.Number(PortSetting));
    const std::filesystem::path folder = given.Text(DataSetting, UserFolder("game-server").string());
    const Subscription console = Log::AddConsole();
    Clock clock;
    clock.SetStepped(false);
    Partners::GameServer game(folder / "GameServer.json", given.Text(KeySetting));

    httplib::Server server;
    server.set_keep_alive_max_count(1); // the rest of a refused body is no request
    server.set_tcp_nodelay(true);
    server.set_pre_routing_handler([](const httplib::Request& request, httplib::Response& response) {
        if (request.method != "GET" && request.method != "POST")
            response.status = 405; // its body would be read to the end, however large it is
        else if (request.has_header("Content-Encoding") || request.is_multipart_form_data())
            response.status = 415; // a small packed body can unpack to any size, and no game sends forms
        else
            return httplib::Server::HandlerResponse::Unhandled;
        return httplib::Server::HandlerResponse::Handled;
    });
    constexpr int mostClients = 64; // each has its thread, and slow ones keep it for long
    server.new_task_queue = [] { return new httplib::ThreadPool(mostClients); };
    std::mutex turn; // each game has its connection and its thread, but the game server knows one at a time
    const auto answer = [&](const httplib::Request& request, httplib::Response& response, std::string body) {
        const std::scoped_lock mine(turn);
        HttpReply reply = game.Answer(Translate(request, std::move(body)));
        if (const auto keep = game.TakeChanges()) keep();
        response.status = reply.Status;
        for (const auto& [name, value] : reply.Headers)
            response.set_header(name, value);
        response.body = std::move(reply.Body);
    };
    server.set_exception_handler([](const httplib::Request&, httplib::Response& response, std::exception_ptr error) {
        Log::Exception(error);
        response.status = 500;
    });
    server.Get(".*",
               [&](const httplib::Request& request, httplib::Response& response) { answer(request, response, {}); });
    server.Post(".*",
                [&](const httplib::Request& request, httplib::Response& response, const httplib::ContentReader& read) {
                    std::string body;
                    if (TryReadBody(read, body)) return answer(request, response, std::move(body));
                    response.status = 413;
                });

    const int port = wanted == 0                                ? server.bind_to_any_port("127.0.0.1")
                     : server.bind_to_port("127.0.0.1", wanted) ? wanted
                                                                : -1;
    if (port <= 0)
    {
        std::fprintf(stderr, "Port %d is taken.\n", wanted);
        return 1;
    }
    std::printf("--game-server=http://127.0.0.1:%d\n", port);
    std::fflush(stdout);
    return server.listen_after_bind() ? 0 : 1;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
