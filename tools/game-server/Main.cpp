#include "engine/core/Clock.h"
#include "partners/GameServer.h"

#include <cstdio>
#include <httplib.h>
#include <mutex>

using namespace Engine;

namespace
{

HttpRequest Translate(const httplib::Request& request)
{
    return {.Url = "http://127.0.0.1" + request.target,
            .Method = request.method,
            .Headers = HttpHeaders(request.headers.begin(), request.headers.end()),
            .Body = request.body};
}

} // namespace

/// game-server <data folder> [key] [port]: the game server for several games on this machine. It tells its port; the
/// games reach it as http://127.0.0.1:<port>.
int main(int argc, char** argv)
{
    if (argc < 2)
    {
        std::fputs("Usage: game-server <data folder> [key] [port]\n", stderr);
        return 2;
    }
    Clock clock;
    clock.SetStepped(false);
    Partners::GameServer game(std::filesystem::path(argv[1]) / "GameServer.json", argc > 2 ? argv[2] : "");

    httplib::Server server;
    server.set_payload_max_length(1 << 20);
    server.set_tcp_nodelay(true);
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
    server.Get(".*", answer);
    server.Post(".*", answer);

    const int wanted = argc > 3 ? std::atoi(argv[3]) : 0;
    const int port = wanted == 0                                ? server.bind_to_any_port("127.0.0.1")
                     : server.bind_to_port("127.0.0.1", wanted) ? wanted
                                                                : -1;
    if (port <= 0)
    {
        std::fprintf(stderr, "Port %d is taken.\n", wanted);
        return 1;
    }
    std::printf("http://127.0.0.1:%d\n", port);
    std::fflush(stdout);
    return server.listen_after_bind() ? 0 : 1;
}
