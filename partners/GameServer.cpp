/*
 * Answers requests from a state held in memory. Answer hands each one to Run, which signs players
 * in, renews sessions or, through Call, runs a procedure for the player whom the token names;
 * refusals are thrown and become error replies in Answer. Handlers that change lasting data set
 * isChanged, and TakeChanges then gives out the whole state as one write, to be finished before
 * the reply is sent. Sessions are never written, so after a restart players have to sign in again.
 */
#include "partners/GameServer.h"

#include "engine/core/DateTime.h"
#include "engine/core/Encoding.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/debug/DebugPage.h"
#include "engine/host/Application.h"
#include "engine/jobs/RunOnWorker.h"
#include "engine/net/HttpClient.h"
#include "partners/internal/GameServerMessages.h"
#include "partners/internal/LeagueTable.h"
#include "partners/internal/StateFile.h"

#include <algorithm>

using namespace Engine;

namespace Partners
{

namespace
{

// In bytes: 64 << 10 is 65,536, and a body of just that size still passes.
constexpr std::size_t RequestLimit = 64 << 10;
constexpr double SessionSeconds = 3600;
constexpr std::size_t MostSessions = 10'000;

// What the replies call the kinds of refusal.
constexpr int BadRequest = 3, Unknown = 5, Unauthorized = 16;

/// Ends a request with an error status.
struct Refusal
{
    int Status, Code;
    std::string Message;
};

struct ErrorReply
{
    std::string Message;
    int Code = 0;

    static void Mark(Marks<ErrorReply>& marks)
    {
        marks[&ErrorReply::Message].Named("message");
        marks[&ErrorReply::Code].Named("code");
    }

    BOOST_DESCRIBE_CLASS(ErrorReply, (), (Message, Code), (), ())
};

struct SyncReply
{
    std::int64_t Shard = 0;

    static void Mark(Marks<SyncReply>& marks) { marks[&SyncReply::Shard].Named("shard"); }

    BOOST_DESCRIBE_CLASS(SyncReply, (), (Shard), (), ())
};

struct TableRequest
{
    std::int64_t Shard = 0, Version = 0;
    int League = 0;

    static void Mark(Marks<TableRequest>& marks)
    {
        marks[&TableRequest::Shard].Named("shard");
        marks[&TableRequest::Version].Named("ver");
        marks[&TableRequest::League].Named("lg");
    }

    BOOST_DESCRIBE_CLASS(TableRequest, (), (Shard, Version, League), (), ())
};

struct ReportRequest
{
    std::string User;

    static void Mark(Marks<ReportRequest>& marks) { marks[&ReportRequest::User].Named("username").Required(); }

    BOOST_DESCRIBE_CLASS(ReportRequest, (), (User), (), ())
};

/// One write after the other.
Task<> KeepAfter(Task<> previous, std::function<void()> keep)
{
    // Two writes at once could leave the older text in the file, so this one starts only when the
    // previous one has ended.
    co_await TaskEnd(previous);
    co_await RunOnWorker(std::move(keep));
}

Task<HttpReply> ReplyAfter(Task<> keeping, HttpReply reply)
{
    co_await std::move(keeping);
    co_return reply;
}

// Ties the server to the HTTP client and the debug page. The lambdas of Serving and Page reach
// Server and keeping, so these stand before them: members are destroyed in reverse order, and the
// users go before what they use.
struct InternalServer
{
    InternalServer()
    {
        Page.Action("GameServer", "FailNextCall", [this] { Server.FailNext(1, 503); });
        Page.Action("GameServer", "ExpireSessions", [this] { Server.ExpireSessions(); });
        Page.Action("GameServer", "SignEverybodyOut", [this] { Server.ExpireSessions(true); });
    }

    Task<HttpReply> Answer(const HttpRequest& request)
    {
        HttpReply reply = Server.Answer(request);
        auto changes = Server.TakeChanges();
        // Nothing to keep means nothing to wait for: such a reply goes out at once, even while an
        // earlier write is still running.
        if (!changes) return reply;
        keeping = KeepAfter(keeping, std::move(changes));
        return ReplyAfter(keeping, std::move(reply));
    }

    GameServer Server{PartnersFile("GameServer.json"), {}};
    Task<> keeping; // what changed last
    Subscription Serving =
        HttpClient::Current().Serve("server.internal", [this](const HttpRequest& request) { return Answer(request); });
    DebugPage Page{"Partners"};
};

std::string HashOf(std::string_view secret)
{
    return ToHex(Sha256(secret));
}

/// What follows the given word in the request's authorization; empty when there is none.
std::string Authorization(const HttpRequest& request, std::string_view kind)
{
    const std::string* header = FindHeader(request.Headers, "Authorization");
    return header && header->starts_with(kind) ? header->substr(kind.size()) : std::string();
}

} // namespace

GameServer& GameServer::Internal()
{
    return Application::Current().Shared<InternalServer>().Server;
}

GameServer::GameServer(std::filesystem::path file, std::string key)
    : file(std::move(file)), key(std::move(key)), data(ReadState<GameServerData>(this->file))
{
    // All stored shards are counted before anybody is placed, since Place reads from crowds which
    // tables are full. Players whose stored shard no longer fits their snapshot then move; the
    // others stay.
    for (const Account& player : data.Accounts)
        if (player.Shard > 0) crowds[player.Shard]++;
    for (Account& player : data.Accounts)
        if (player.Snapshot) Place(player);
}

HttpReply GameServer::Answer(const HttpRequest& request)
{
    HttpReply reply{.Status = 200, .Headers = {{"Content-Type", "application/json"}, {"Date", ToWebDate(UtcNow())}}};
    const auto refuse = [&](int status, int code, std::string message) {
        reply.Status = status;
        reply.Body = WriteJson(ErrorReply{std::move(message), code}, Json::Plain);
    };
    try
    {
        reply.Body = Run(request);
    }
    catch (const Refusal& refusal)
    {
        refuse(refusal.Status, refusal.Code, refusal.Message);
    }
    catch (const InvalidDataError& error)
    {
        refuse(400, BadRequest, error.Sentence());
    }
    catch (const std::exception&)
    {
        Log::Exception(std::current_exception());
        refuse(500, 0, "The server stumbled.");
    }
    return reply;
}

std::function<void()> GameServer::TakeChanges()
{
    // The flag is cleared when the write is handed out, not when it succeeds. The text holds the
    // whole state, so a later write makes up for a failed one. It is made here, and the worker
    // never touches data.
    if (!std::exchange(isChanged, false)) return nullptr;
    return [file = file, text = WriteJson(data, Json::Plain)] { WriteFile(file, text); };
}

std::string GameServer::Run(const HttpRequest& request)
{
    constexpr std::string_view calls = "/v1/call/";
    // Needs no key and uses up no planned failure; the Date header that Answer adds still tells
    // the time.
    if (request.Method == "GET") return "{}";
    const std::string path = Url::Parse(request.Url).value_or(Url()).Path;
    const std::string body = request.Body.value_or("");
    if (body.size() > RequestLimit) throw Refusal{400, BadRequest, "The request is too large."};
    if (failures > 0)
    {
        failures--;
        throw Refusal{failureStatus, 0, "The server was told to fail."};
    }
    // The comma runs CheckKey first. It throws when the key is wrong, and then the body isn't even
    // parsed.
    if (path == "/v1/sign-in") return CheckKey(request), SignIn(body);
    if (path == "/v1/renew") return CheckKey(request), Renew(body);
    if (path.starts_with(calls)) return Call(path.substr(calls.size()), request);
    throw Refusal{404, Unknown, "There is nothing at this address."};
}

void GameServer::FailNext(int calls, int status)
{
    failures = calls;
    failureStatus = status;
}

// ---- Who speaks

void GameServer::CheckKey(const HttpRequest& request) const
{
    // Hashes are compared, so that the time it takes tells nothing about the key.
    if (!key.empty() && HashOf(Authorization(request, "Basic ")) != HashOf(ToBase64(key + ":")))
        throw Refusal{401, Unauthorized, "The server key is wrong."};
}

std::string GameServer::SignIn(std::string_view body)
{
    const auto request = ReadJson<Partners::SignIn>(body, Json::Plain);
    if (request.Secret.size() < 32 || request.Secret.size() > 256)
        throw Refusal{400, BadRequest, "This secret is too short or too long."};
    const std::string secret = HashOf(request.Secret);
    const auto known = std::ranges::find(data.Accounts, secret, &Account::Secret);
    isChanged |= request.Create; // also when it is known: its first way to the disk may have failed
    if (known != data.Accounts.end()) return Open(known->User);
    if (!request.Create) throw Refusal{404, Unknown, "There is no such account."};
    data.Accounts.push_back({.Secret = secret, .User = NewUserName(), .LastSeen = Clock::Current().UtcTicks()});
    return Open(data.Accounts.back().User);
}

// Expires isn't looked at, so a session that has run out can still be renewed while it is in the
// list. Each refresh token works once, because Open puts a session with new tokens in place of the
// old one.
std::string GameServer::Renew(std::string_view body)
{
    const std::string refresh = HashOf(ReadJson<Renewal>(body, Json::Plain).Refresh);
    const auto session = std::ranges::find(sessions, refresh, &Session::Refresh);
    if (session == sessions.end()) throw Refusal{401, Unauthorized, "The session is over."};
    // Copied, since erasing the session destroys the string that Open needs.
    const std::string user = session->User;
    sessions.erase(session);
    return Open(user);
}

std::string GameServer::Open(const std::string& user)
{
    const SignedIn reply{.User = user, .Token = NewSecret(), .Refresh = NewSecret(), .Seconds = SessionSeconds};
    // New sessions go to the back, so the first is the oldest. With 10,000 in the list it gives
    // way, and its player has to sign in again.
    if (sessions.size() >= MostSessions) sessions.erase(sessions.begin());
    sessions.push_back({.Token = HashOf(reply.Token),
                        .Refresh = HashOf(reply.Refresh),
                        .User = user,
                        .Expires = Clock::Current().Uptime() + SessionSeconds});
    return WriteJson(reply, Json::Plain);
}

void GameServer::ExpireSessions(bool forGood)
{
    // PlayerOf takes 0 for a time gone by, while the refresh tokens stay good for Renew.
    for (Session& session : sessions)
        session.Expires = 0;
    if (forGood) sessions.clear();
}

// The reference points into data.Accounts and holds only until an account is added; the procedures
// that receive it add none.
Account& GameServer::PlayerOf(const HttpRequest& request)
{
    const std::string token = HashOf(Authorization(request, "Bearer "));
    const auto session = std::ranges::find(sessions, token, &Session::Token);
    Account* const player = session == sessions.end() ? nullptr : FindUser(session->User);
    // player is null when no session was found, so Expires is read only from one that exists. At
    // exactly its end a session is already over.
    if (!player || session->Expires <= Clock::Current().Uptime())
        throw Refusal{401, Unauthorized, "The session has expired."};
    return *player;
}

Account* GameServer::FindUser(std::string_view user)
{
    const auto found = std::ranges::find(data.Accounts, user, &Account::User);
    return found == data.Accounts.end() ? nullptr : &*found;
}

std::string GameServer::NewUserName()
{
    std::string name;
    while (name.size() < 10)
        name += static_cast<char>('a' + random.Range(0, 26));
    // A name that is taken is dropped and another one drawn: sessions and reports know a player by
    // his name alone, so it has to be unique.
    return FindUser(name) ? NewUserName() : name;
}

// ---- What they want

std::string GameServer::Call(std::string_view procedure, const HttpRequest& request)
{
    Account& player = PlayerOf(request);
    player.LastSeen = Clock::Current().UtcTicks();
    const std::string body = request.Body.value_or("");
    if (procedure == "pvp_sync") return Sync(player, body);
    if (procedure == "pvp_table") return Table(player, body);
    if (procedure == "pvp_report") return Report(player, body);
    throw Refusal{404, Unknown, "There is no such procedure."};
}

/// In the first shard of his kind with a free place in its table, unless he is in one of them already.
void GameServer::Place(Account& player)
{
    const std::int64_t first = FirstShardOf(*player.Snapshot);
    // Shards of one kind lie ShardStep apart, so the remainder gives back the first. With first =
    // 603, a player in shard 603 + 2^40 stays where he is; when he rises by one league, first
    // becomes 604 and he moves.
    if (player.Shard % ShardStep == first) return;
    if (player.Shard > 0) crowds[player.Shard]--;
    player.Shard = first;
    // When LeagueTableSize players stand in 603, the search goes on to 603 + 2^40, and so on. It
    // starts from the first shard each time, so places that were given up are filled again.
    while (crowds[player.Shard] >= LeagueTableSize)
        player.Shard += ShardStep;
    crowds[player.Shard]++;
}

std::string GameServer::Sync(Account& player, std::string_view body)
{
    // A bad upload throws before the assignment, and the former snapshot stays. Place has to come
    // afterwards, as it derives the shard from the new one.
    player.Snapshot = ReadJson<PlayerSnapshot>(body, Json::Plain);
    Place(player);
    isChanged = true;
    return WriteJson(SyncReply{player.Shard}, Json::Plain);
}

std::string GameServer::Table(const Account& player, std::string_view body) const
{
    const auto request = ReadJson<TableRequest>(body, Json::Plain);
    if (!player.Snapshot) return R"({"same":true})"; // the game makes a table of its own
    return WriteLeagueTable(data.Accounts, player, request.Version);
}

std::string GameServer::Report(const Account& player, std::string_view body)
{
    // The name of the one who complains comes from his session and not from the body, so nobody
    // can complain in another's name.
    const PlayerReport report{player.User, ReadJson<ReportRequest>(body, Json::Plain).User};
    if (!FindUser(report.About)) throw Refusal{404, Unknown, "There is no such player."};
    if (std::ranges::find(data.Reports, report) == data.Reports.end()) data.Reports.push_back(report);
    isChanged = true; // also when it is known: its first way to the disk may have failed
    return "{}";
}

} // namespace Partners
