#pragma once

#include "engine/async/Combine.h"
#include "game/pvp/server/PvpServerClient.h"

namespace KV
{

struct PvpReportPayload
{
    std::string Username;

    static void Mark(Marks<PvpReportPayload>& marks) { marks[&PvpReportPayload::Username].Named("username"); }
};
BOOST_DESCRIBE_STRUCT(PvpReportPayload, (), (Username))

/// Tells the game server that a player complains about another one. He hears nothing of it, and neither do we.
class PvpPlayerReports : public Living, public IDisposable
{
public:
    explicit PvpPlayerReports(PvpServerClient& server) : server(server) {}

    /// By the name that the server knows. Bots have none, and nobody can complain about them.
    void Send(const std::string& username)
    {
        if (username.empty() || lifetime.IsCancelled()) return;
        Forget(server.CallAsync("pvp_report", WriteJson(PvpReportPayload{username}, Json::Plain), lifetime.GetToken()),
               this);
    }

    void Dispose() override { lifetime.Cancel(); }

private:
    PvpServerClient& server;
    CancellationScope lifetime;
};

} // namespace KV
