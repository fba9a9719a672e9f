#pragma once

#include "engine/core/Random.h"
#include "engine/net/HttpMessage.h"
#include "partners/GameServerData.h"

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace Partners
{

/// A small game server: one function from request to reply, and a data file. It keeps accounts and the vehicles that
/// players upload for duels, and fills the tables of the leagues with bots.
///
/// | procedure | answer |
/// | --- | --- |
/// | pvp_sync | keeps the player's vehicle, and names the shard in which he meets others of his league |
/// | pvp_table | the players and bots of that shard |
/// | pvp_report | notes that one player complains about another, once |
///
/// Every reply carries the time in its "Date" header. One thread at a time.
class GameServer
{
public:
    /// The one inside the program, which answers as "server.internal" from the first call of this function on.
    static GameServer& Internal();

    /// An empty key fits every client.
    GameServer(std::filesystem::path file, std::string key);

    /// The reply may go out once the changes that it speaks of are kept:
    ///
    ///     const HttpReply reply = server.Answer(request);
    ///     if (const auto keep = server.TakeChanges()) keep();
    Engine::HttpReply Answer(const Engine::HttpRequest& request);

    /// Brings what has changed since the last call to the disk; null when nothing has. Any thread may do it, one after
    /// the other and in their order. Throws when it fails; then the next one brings it along.
    std::function<void()> TakeChanges();

    // ---- For tests and the debug panel

    /// So many of the next calls are answered with this status.
    void FailNext(int calls, int status);

    /// Players have to renew their sessions; with `forGood`, to sign in again.
    void ExpireSessions(bool forGood = false);

private:
    struct Session
    {
        std::string Token, Refresh; // as hashes
        std::string User;
        double Expires = 0;
    };

    std::string Run(const Engine::HttpRequest& request);
    std::string SignIn(std::string_view body);
    std::string Renew(std::string_view body);
    std::string Call(std::string_view procedure, const Engine::HttpRequest& request);
    void Place(Account& player);
    std::string Sync(Account& player, std::string_view body);
    std::string Table(const Account& player, std::string_view body) const;
    std::string Report(const Account& player, std::string_view body);

    void CheckKey(const Engine::HttpRequest& request) const;
    Account& PlayerOf(const Engine::HttpRequest& request);
    Account* FindUser(std::string_view user);
    std::string Open(const std::string& user);
    std::string NewUserName();

    const std::filesystem::path file;
    const std::string key;
    GameServerData data;
    std::map<std::int64_t, int> crowds; // players in each shard
    bool isChanged = false;
    std::vector<Session> sessions;
    Engine::Random random;
    int failures = 0, failureStatus = 0;
};

} // namespace Partners
