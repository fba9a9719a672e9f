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

HttpRequest Translate(const httplib::Request& request)
{
    return {.Url = "http://127.0.0.1" + request.target,
            .Method = request.method,
            .Headers = HttpHeaders(request.headers.begin(), request.headers.end()),
            .Body = request.body};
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
    server.set_payload_max_length(1 << 20);
    server.set_tcp_nodelay(true);
    server.set_pre_routing_handler([](const httplib::Request& request, httplib::Response& response) {
        if (!request.has_header("Content-Encoding")) return httplib::Server::HandlerResponse::Unhandled;
        response.status = 415; // a small packed body can unpack to any size
        return httplib::Server::HandlerResponse::Handled;
    });
    constexpr int mostClients = 64; // each has its thread, and slow ones keep it for long
    server.new_task_queue = [] { return new httplib::ThreadPool(mostClients); };
    std::mutex turn; // each game has its connection and its thread, but the game server knows one at a time
    const auto answer = [&](const httplib::Request& request, httplib::Response& response) {
        const std::scoped_lock mine(turn);
        HttpReply reply = game.Answer(Translate(request));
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
    server.Get(".*", answer);
    server.Post(".*", answer);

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
