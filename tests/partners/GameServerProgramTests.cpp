/*
 * Starts the real server program as a child process and talks to it over a plain socket, to see
 * that it refuses a request by its head alone. The constructor learns the port from the first line
 * that the program prints; Ask then opens a connection of its own for each request.
 */
#include "engine/core/Text.h"
#include "engine/host/Folders.h"
#include "tests/support/ChildProcess.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace Engine;

namespace
{

/// The program "game-server", which was built beside this one.
class ServerProgram
{
public:
    ServerProgram()
    {
        std::string told; // "--game-server=http://127.0.0.1:4711"
        // Reads letter by letter up to the end of the line. If the program ends early, read
        // returns 0 and the loop ends too.
        for (char letter; read(process.Reports(), &letter, 1) == 1 && letter != '\n';)
            told += letter;
        // The text after the last colon is the port, 4711 in the example. Without a number it
        // stays 0, and Ask answers "none".
        port = ParseNumber<std::uint16_t>(told.substr(told.rfind(':') + 1)).value_or(0);
    }

    /// The beginning of its answer to the head of a request, whose body never comes.
    std::string Ask(const std::string& head) const
    {
        const int connection = socket(AF_INET, SOCK_STREAM, 0);
        const timeval patience{.tv_sec = 3};
        setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port)};
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        // Twelve characters hold just "HTTP/1.1 200". If nothing comes within three seconds, recv
        // fails and the answer is "none".
        std::string answer(12, ' ');
        if (connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 ||
            send(connection, head.data(), head.size(), 0) < 0 ||
            recv(connection, answer.data(), answer.size(), MSG_WAITALL) < 0)
            answer = "none";
        close(connection);
        return answer;
    }

private:
    void Run(int output) const
    {
        const std::filesystem::path program =
            std::filesystem::read_symlink("/proc/self/exe").parent_path() / "game-server";
        dup2(output, STDOUT_FILENO);
        // On success this doesn't return, because the server takes the place of the child process.
        execl(program.c_str(), program.c_str(), "--data", folder.Path().c_str(), nullptr);
    }

    // Must stand before the process, whose start already reads the path; it is also removed only
    // after the process object is gone.
    TemporaryFolder folder;
    ChildProcess process{[this](int output) { Run(output); }};
    std::uint16_t port = 0;
};

TEST(GameServerProgram, RefusesWhatNoGameSendsBeforeTheBody)
{
    const ServerProgram server;
    // Begins with a space because the method is put before it, and leaves the head open for
    // another header. The announced body isn't sent, so a server that waited for it would miss the
    // time limit.
    const std::string large = " /v2/rpc/pvp_sync HTTP/1.1\r\nContent-Length: 500000000\r\n";
    EXPECT_EQ(server.Ask("GET / HTTP/1.1\r\n\r\n"), "HTTP/1.1 200");
    for (const char* method : {"PUT", "PATCH", "DELETE"})
        EXPECT_EQ(server.Ask(method + large + "\r\n"), "HTTP/1.1 405") << method;
    EXPECT_EQ(server.Ask("POST" + large + "Content-Encoding: gzip\r\n\r\n"), "HTTP/1.1 415");
}

} // namespace
