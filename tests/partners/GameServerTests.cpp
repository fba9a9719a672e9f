/*
 * Runs the game server and its client against each other within one process, over the
 * application's HttpClient and mostly on its simulated time. A Player signs in when he is built;
 * his Call turns a refusal into its status number, so payloads and refusals can be compared in the
 * same way. The tests cover the shared tables, refused input, what survives a restart or a damaged
 * file, the renewal of sessions, repeated tries, and the secret of the device.
 */
#include "engine/async/Combine.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/host/Application.h"
#include "engine/net/HttpClient.h"
#include "partners/DeviceSecret.h"
#include "partners/GameServer.h"
#include "partners/GameServerClient.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>
#include <boost/json/value_to.hpp>
#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace Engine;
using namespace Partners;
namespace json = boost::json;

namespace
{

/// As a game would write it.
class Adapter : public Living, public IHttpAdapter
{
public:
    Task<std::string> Send(std::string method, std::string uri, HttpHeaders headers, std::optional<std::string> body,
                           int timeoutSeconds, Token token) override
    {
        // Only the part after the last slash is kept, such as "pvp_table". It is noted before
        // sending, so repeated and failed tries appear as well.
        Requests.push_back(uri.substr(uri.rfind('/') + 1));
        const HttpReply reply = co_await HttpClient::Current().Send(
            {.Url = uri, .Method = method, .Headers = headers, .Body = body, .TimeoutSeconds = double(timeoutSeconds)},
            token);
        if (reply.Outcome == HttpOutcome::Success) co_return reply.Body;
        // Without a status from the server the error carries ApiError::None instead.
        throw ApiError(reply.Status ? reply.Status : ApiError::None, reply.Body);
    }

    bool IsTransient(const std::exception& error) const override
    {
        // A negative status or one from 500 on may pass, so 503 counts as transient, while 401 and
        // 403 don't.
        const auto* api = dynamic_cast<const ApiError*>(&error);
        return api && (api->StatusCode() < 0 || api->StatusCode() >= 500);
    }

    std::vector<std::string> Requests;
};

/// A player on a machine of his own, as far as the server can see.
class Player
{
public:
    // Signing in already uses the client and the adapter, so the session must stay the last
    // member. The server has to be there before a player is built.
    Player(Application& application, const std::string& secret)
        : application(application), session(application.Finish(client->AuthenticateDevice(secret, true)))
    {}

    /// The payload, or the status with which the server refused.
    json::value Call(const std::string& id, const std::string& body)
    {
        // Only ApiError becomes a number. A payload that isn't JSON throws out of here and fails
        // the test.
        try
        {
            return json::parse(application.Finish(client->Call(session, id, body)).Payload);
        }
        catch (const ApiError& error)
        {
            return error.StatusCode();
        }
    }

    json::value Upload(int trophies)
    {
        // The doubled braces are how fmt writes single ones; the only gap is the trophies under
        // "t".
        return Call("pvp_sync", fmt::format(R"({{"n":"Anna","a":3,"t":{},"lg":2,"tank":"scout","u":[2,1],)"
                                            R"("ammo":[["shell",4]],"m":5,"w":3,"l":2,"f":0,"dev":false,"pv":7,)"
                                            R"("app":"1.2.0","lvl":9,"spent":0,"inter":1,"rewarded":2}})",
                                            trophies));
    }

    Application& application;
    std::shared_ptr<Adapter> adapter = std::make_shared<Adapter>();
    std::shared_ptr<GameServerClient> client =
        std::make_shared<GameServerClient>("https", "server.internal", 443, "any", *adapter);
    std::shared_ptr<Session> session;
};

// As long as a secret that DeviceSecret makes. The same secret leads to the same account, which
// the tests with a restart rely on.
const std::string Anna(64, 'a'), Ben(64, 'b');

TEST(GameServer, ShowsPlayersOfOneShardToEachOtherAmongLastingBots)
{
    Application application;
    GameServer::Internal();
    Player anna(application, Anna), ben(application, Ben);
    // She hasn't uploaded a tank yet, so she gets no rows.
    EXPECT_EQ(anna.Call("pvp_table", R"({"shard":0,"ver":0,"lg":2})"), json::parse(R"({"same":true})"));

    const auto shard = anna.Upload(1500).at("shard").to_number<std::int64_t>();
    EXPECT_GT(shard, 0);
    EXPECT_EQ(ben.Upload(1400).at("shard").to_number<std::int64_t>(), shard);
    application.Step(180);
    const json::value table = ben.Call("pvp_table", R"({"shard":0,"ver":0,"lg":2})");
    const json::array& rows = table.at("rows").as_array();
    // The table is full although only two players have uploaded; bots take the other places.
    ASSERT_EQ(rows.size(), 999u);
    EXPECT_FALSE(table.as_object().contains("top"));
    const auto isOf = [](const Player& player) {
        return [&](const json::value& row) {
            // The length is checked first, because the row of a bot has only three entries and
            // at(6) would throw.
            return row.as_array().size() == 8 && row.at(6).as_string() == player.session->UserName();
        };
    };
    const auto row = std::ranges::find_if(rows, isOf(anna));
    ASSERT_NE(row, rows.end());
    EXPECT_EQ(json::serialize(*row),
              fmt::format(R"(["Anna",3,1500,"scout",[2,1],[["shell",4]],"{}",3])", anna.session->UserName()));
    // "self" is the index of the row that belongs to whoever asks.
    EXPECT_TRUE(isOf(ben)(rows[table.at("self").to_number<std::size_t>()]));
    EXPECT_EQ(rows.back().as_array().size(), 3u);

    // Whoever sends the version he knows gets "same" until something changes. Anna's 1501 trophies
    // make a new version, in which the bot in the last row is still the same.
    const std::string known = fmt::format(R"({{"ver":{}}})", table.at("ver").to_number<std::int64_t>());
    EXPECT_TRUE(ben.Call("pvp_table", known).at("same").as_bool());
    anna.Upload(1501);
    const json::value next = ben.Call("pvp_table", known);
    EXPECT_FALSE(next.at("same").as_bool());
    EXPECT_EQ(next.at("rows").as_array().back(), rows.back());
}

TEST(GameServer, RefusesWhatNoGameWouldSend)
{
    Application application;
    GameServer::Internal();
    Player anna(application, Anna), ben(application, Ben);
    anna.Upload(1);

    const struct
    {
        // The bodies are raw literals, so the line break in the name reaches the server as a JSON
        // escape and only becomes one when it is parsed.
        std::string Id, Body;
        int Status;
    } cases[] = {
        {"pvp_sync", "{", 400},
        {"pvp_sync", "{}", 400},
        {"pvp_sync", "null", 400},
        {"pvp_sync", R"({"n":"A","tank":"t","u":[1,1],"t":-1})", 400},
        {"pvp_sync", R"({"n":"A","tank":"t","u":[1,1],"t":1.5})", 400},
        {"pvp_sync", R"({"n":"A","tank":"t","u":[1]})", 400},
        {"pvp_sync", R"({"n":"A\nB","tank":"t","u":[1,1]})", 400},
        {"pvp_sync", "\"" + std::string(70'000, 'x') + "\"", 400},
        {"pvp_table", R"({"shard":"1"})", 400},
        {"pvp_report", R"({"username":"nobody"})", 404},
        {"other", "{}", 404},
    };

    // Call returns the status as a number, so it is compared as JSON. The body is cut in the
    // message, because one of them has 70,000 letters.
    for (const auto& [id, body, status] : cases)
        EXPECT_EQ(anna.Call(id, body), json::value(status)) << id << " " << body.substr(0, 100);
    // The same request with a name that exists goes through, so the 404 above was due to the name.
    const std::string report = fmt::format(R"({{"username":"{}"}})", ben.session->UserName());
    EXPECT_EQ(anna.Call("pvp_report", report), json::parse("{}"));
}

TEST(GameServer, AnswersOnceTheChangeIsOnTheDisk)
{
    const TemporaryFolder data;
    // A directory will stand where the server wants to write its temporary file, so that saving
    // fails until it is removed.
    const std::filesystem::path partners = data.Path() / "partners", obstacle = partners / "GameServer.json.tmp";
    std::string user;
    {
        Application application({{"data", data.Path().string()}});
        GameServer::Internal();
        Player anna(application, Anna);
        user = anna.session->UserName();
        create_directories(obstacle);
        {
            const LogCapture log;
            // The upload itself is in order, but it couldn't be saved, so she is told 500 instead
            // of success.
            EXPECT_EQ(anna.Upload(1500), json::value(500));
            EXPECT_THROW(Player(application, Ben), ApiError) << "trying again finds the account, but not on the disk";
            EXPECT_TRUE(log.Contains("can't be written"));
        }
        remove(obstacle);
        anna.Upload(1500);
        // Looks for the trophies in the file itself, since the answer alone wouldn't prove that
        // they were written.
        EXPECT_NE(ReadFile(partners / "GameServer.json")->find("1500"), std::string::npos);
    }
    Application application({{"data", data.Path().string()}});
    GameServer::Internal();
    EXPECT_EQ(Player(application, Anna).session->UserName(), user);
}

TEST(GameServer, LosesNoMoreThanWhatIsDamaged)
{
    const TemporaryFolder data;
    const std::filesystem::path file = data.Path() / "GameServer.json";
    Application application;
    // The server only hands out the work of saving. It is done before the reply goes back, so what
    // a player was told is on the disk already. The handler refers to the server, so the
    // subscription has to end first, and is declared after it.
    const auto serve = [](GameServer& server) {
        return HttpClient::Current().Serve("server.internal", [&](const HttpRequest& request) {
            HttpReply reply = server.Answer(request);
            if (const auto keep = server.TakeChanges()) keep();
            return reply;
        });
    };
    std::string names[2];
    {
        GameServer server(file, {});
        const Subscription serving = serve(server);
        Player anna(application, Anna), ben(application, Ben);
        anna.Upload(1);
        names[0] = anna.session->UserName(), names[1] = ben.session->UserName();
    }
    std::string text = *ReadFile(file);
    const auto damage = [&](const std::string& from, const std::string& to) {
        // Without this check a change of the file format could leave the text undamaged and the
        // test without a meaning.
        ASSERT_NE(text.find(from), std::string::npos);
        text.replace(text.find(from), from.size(), to);
    };
    // Anna loses only her snapshot, because an empty name isn't valid. Ben loses his account,
    // because the key of his user name is misspelt; his name is part of the search, so that the
    // right account is hit.
    damage(R"("n":"Anna")", R"("n":"")");
    damage(R"("User":")" + names[1], R"("Usfr":")" + names[1]);
    WriteFile(file, text);

    // The capture starts before the server, because the damage is reported while the server is
    // being built.
    const LogCapture log;
    GameServer server(file, {});
    const Subscription serving = serve(server);
    EXPECT_TRUE(log.Contains("GameServer.json is damaged, and a copy was set aside: This is no snapshot of a player."));
    Player anna(application, Anna), ben(application, Ben);
    EXPECT_EQ(anna.session->UserName(), names[0]) << "she only has to upload her tank again";
    EXPECT_GT(anna.Upload(2).at("shard").to_number<std::int64_t>(), 0);
    // Ben's old account can't be read, but he can still sign in and has a name.
    EXPECT_NE(ben.session->UserName(), "");
    // The copy must hold the damaged text as it was, so nothing is lost that might still be
    // repaired by hand.
    EXPECT_EQ(ReadFile(file.string() + ".damaged"), text);
}

/// A table holds so many players, and nobody stays outside.
TEST(GameServer, OpensAnotherShardWhenATableIsFull)
{
    const TemporaryFolder data;
    const std::filesystem::path file = data.Path() / "GameServer.json";
    GameServerData known;
    // Fills one table to its last place: 999 accounts with a snapshot, as many as a table has
    // rows.
    for (int i = 0; i < 999; i++)
        known.Accounts.push_back({.User = fmt::format("player{}", i),
                                  .Snapshot = PlayerSnapshot{
                                      .Name = "A", .Tank = "scout", .League = 2, .Upgrades = {1, 0}, .PvpVersion = 7}});
    WriteFile(file, WriteJson(known, Json::Plain));

    Application application;
    GameServer server(file, {});
    // Changes aren't taken from the server here, so the file stays as it was written above.
    const Subscription serving = HttpClient::Current().Serve(
        "server.internal", [&](const HttpRequest& request) { return server.Answer(request); });
    Player anna(application, Anna), ben(application, Ben);
    const json::value shard = anna.Upload(10).at("shard");
    EXPECT_EQ(ben.Upload(10).at("shard"), shard);
    const json::value table = ben.Call("pvp_table", "{}");
    EXPECT_EQ(table.at("shard"), shard);
    const auto isPlayer = [](const json::value& row) { return row.as_array().size() == 8; };
    // Anna and Ben are the only players in their table, so neither was put among the 999.
    EXPECT_EQ(std::ranges::count_if(table.at("rows").as_array(), isPlayer), 2);
    EXPECT_EQ(anna.Upload(11).at("shard"), shard); // he stays where he is
}

TEST(GameServerClient, RenewsASessionOnceForAllCallsThatNeedIt)
{
    Application application;
    GameServer& server = GameServer::Internal();
    Player anna(application, Anna);
    // Kept to show that a renewal changes the session in place. Whoever holds the pointer needn't
    // fetch another one.
    const Session* const identity = anna.session.get();
    // Ten seconds short of an hour, late enough for the client to renew the session before it
    // calls.
    application.Step(3590);
    anna.adapter->Requests.clear();
    const Task<RpcReply> first = anna.client->Call(anna.session, "pvp_table", "{}");
    // Both calls are started before the application goes on, so the second finds the renewal under
    // way and waits for it instead of asking for another.
    const Task<RpcReply> second = anna.client->Call(anna.session, "pvp_table", "{}");
    application.Finish(WhenAll(first, second));
    EXPECT_EQ(anna.adapter->Requests, (std::vector<std::string>{"renew", "pvp_table", "pvp_table"}));
    EXPECT_EQ(anna.session.get(), identity);

    server.ExpireSessions(true);
    EXPECT_EQ(anna.Call("pvp_table", "{}"), json::value(401));
    application.Step(3590);
    anna.adapter->Requests.clear();
    EXPECT_EQ(anna.Call("pvp_table", "{}"), json::value(401));
    // The renewal is refused, and the call itself isn't sent any more: its 401 comes from the
    // renewal.
    EXPECT_EQ(anna.adapter->Requests, std::vector<std::string>{"renew"});
}

TEST(GameServerClient, TriesAgainWhatMayPass)
{
    Application application;
    GameServer& server = GameServer::Internal();
    Player anna(application, Anna);
    const Clock& clock = Clock::Current();

    const struct
    {
        int Failures, Status;
        json::value Answer;
        // The client tries four times, and its three pauses add up to 3.5 s. Three failures
        // therefore end in an answer, and four in the 503 after the same time. A 403 is not tried
        // again and takes no time.
        double Seconds;
    } cases[] = {{3, 503, json::parse(R"({"same":true})"), 3.5}, {4, 503, 503, 3.5}, {1, 403, 403, 0}};

    for (const auto& [failures, status, answer, seconds] : cases)
    {
        // The failures of a case are used up by its own tries, so none is left over for the next
        // case.
        server.FailNext(failures, status);
        const double start = clock.Realtime();
        EXPECT_EQ(anna.Call("pvp_table", "{}"), answer);
        EXPECT_NEAR(clock.Realtime() - start, seconds, 0.2);
    }
}

TEST(GameServerClient, FailsWhenTheReplyMakesNoSense)
{
    Application application;
    GameServer::Internal();
    Player anna(application, Anna);
    // Answers like a network that wants a login first: the request succeeds, but the body is a web
    // page.
    const Subscription portal = HttpClient::Current().Serve(
        "portal.test", [](const HttpRequest&) { return HttpReply{.Body = "<html>Please sign in</html>"}; });
    // Only the client is replaced; she keeps the session from the real server, so the upload gets
    // as far as the strange reply.
    anna.client = std::make_shared<GameServerClient>("https", "portal.test", 443, "", *anna.adapter);
    // The error has no HTTP status of its own, so it shows up as -1.
    EXPECT_EQ(anna.Upload(1), json::value(-1));
    EXPECT_THROW(application.Finish(anna.client->AuthenticateDevice(Anna, true)), ApiError);
}

TEST(GameServerClient, SendsNoSecretInTheClear)
{
    Application application;
    const auto adapter = std::make_shared<Adapter>();
    const auto client = std::make_shared<GameServerClient>("http", "example.org", 80, "", *adapter);
    // The client refuses plain http by itself. The empty list below shows that the adapter wasn't
    // even asked to send.
    EXPECT_THROW(application.Finish(client->AuthenticateDevice(Anna, true)), ApiError);
    EXPECT_TRUE(adapter->Requests.empty());
}

TEST(DeviceSecret, IsMadeOnceForTheUserAlone)
{
    const TemporaryFolder folder;
    const std::string secret = DeviceSecret::LoadOrCreate(folder.Path());
    EXPECT_EQ(secret.size(), 64u);
    EXPECT_EQ(DeviceSecret::LoadOrCreate(folder.Path()), secret);
    const std::filesystem::path file = folder.Path() / "DeviceSecret";
    // Compared exactly: the owner may read and write, and nobody else may do anything.
    EXPECT_EQ(status(file).permissions(), std::filesystem::perms(0600));

    // A secret of the wrong length isn't used. A new one takes its place, and the log says so.
    WriteFile(file, "short");
    const LogCapture log;
    EXPECT_NE(DeviceSecret::LoadOrCreate(folder.Path()), secret);
    EXPECT_TRUE(log.Contains("damaged"));
}

} // namespace
