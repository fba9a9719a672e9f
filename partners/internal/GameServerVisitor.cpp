/*
 * Each action of the page runs as a task that signs in afresh at the entered address, makes one
 * remote call and leaves the reply, or the error with its status, in `answer`, which the page
 * shows. The class is also the HTTP adapter of the client it creates: the client's requests come
 * back through Send, and IsTransient judges what Send has thrown. SignIn must have finished before
 * Call, which uses the client and session stored there.
 */
#include "partners/internal/GameServerVisitor.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/host/Application.h"
#include "engine/net/HttpClient.h"
#include "partners/DeviceSecret.h"
#include "partners/GameServerData.h"
#include "partners/internal/StateFile.h"

#include <boost/json/parse.hpp>
#include <fmt/format.h>

using namespace Engine;
namespace json = boost::json;

namespace Partners
{

void GameServerVisitor::AddOptions(DebugPage& page)
{
    page.Value(
        "GameServer", "Address", [this] { return address; }, [this](const std::string& value) { address = value; });
    page.Action("GameServer", "UploadTestVehicle", [this] { Forget(Note(UploadVehicle())); });
    page.Action("GameServer", "ListPlayers", [this] { Forget(Note(ListPlayers())); });
    page.Value("GameServer", "Answer", [this] { return answer; });
}

// A cancelled question leaves the former answer in place. An ApiError becomes text; an exception
// of another type, such as one from parsing the reply, leaves this task, and `answer` stays as it
// was.
Task<> GameServerVisitor::Note(Task<std::string> question)
{
    const Outcome<std::string> outcome = co_await Settle(question);
    if (outcome.IsCancelled()) co_return;
    try
    {
        answer = outcome.Value();
    }
    catch (const ApiError& error)
    {
        answer = fmt::format("Failed with status {}: {}", error.StatusCode(), error.what());
    }
    Log::Info("Game server: " + answer);
}

Task<std::string> GameServerVisitor::UploadVehicle()
{
    co_await SignIn();
    const PlayerSnapshot snapshot{.Name = session->UserName(), .Tank = "test", .Upgrades = {1, 0}, .Development = true};
    co_return co_await Call("pvp_sync", WriteJson(snapshot, Json::Plain));
}

Task<std::string> GameServerVisitor::ListPlayers()
{
    co_await SignIn();
    const json::value table = json::parse(co_await Call("pvp_table", "{}"));
    const json::value* const rows = table.as_object().if_contains("rows");
    if (!rows) co_return "No table: upload a vehicle first.";
    std::string players = fmt::format("{} rows. Players:", rows->as_array().size());
    // WriteLeagueTable gives a player's row eight fields, with the user at index 6, and a bot's
    // row three, so the size tells them apart. The number of rows above includes the bots.
    for (const json::value& row : rows->as_array())
        if (const json::array& shown = row.as_array(); shown.size() == 8)
            players += fmt::format(" {}{}", shown[6].as_string().c_str(),
                                   shown[6].as_string() == session->UserName() ? " (this one)" : "");
    co_return players;
}

Task<> GameServerVisitor::SignIn()
{
    // The client is made anew each time, since the address may have been edited since the last
    // action.
    const Url url = Url::Parse(address).value_or(Url());
    client = std::make_shared<GameServerClient>(url.Scheme, url.Host, url.Port, "", *this);
    session = co_await client->AuthenticateDevice(DeviceSecret::LoadOrCreate(PartnersFile("Visitor")), true,
                                                  Application::Current().ExitToken());
}

Task<std::string> GameServerVisitor::Call(std::string procedure, std::string body)
{
    const RpcReply reply =
        co_await client->Call(session, std::move(procedure), std::move(body), Application::Current().ExitToken());
    co_return reply.Payload;
}

Task<std::string> GameServerVisitor::Send(std::string method, std::string uri, HttpHeaders headers,
                                          std::optional<std::string> body, int timeoutSeconds, Token token)
{
    HttpReply reply = co_await HttpClient::Current().Send({.Url = std::move(uri),
                                                           .Method = std::move(method),
                                                           .Headers = std::move(headers),
                                                           .Body = std::move(body),
                                                           .TimeoutSeconds = static_cast<double>(timeoutSeconds)},
                                                          token);
    if (reply.Outcome == HttpOutcome::Success) co_return std::move(reply.Body);
    // Only a protocol error has a status to pass on. Other failures carry None, which IsTransient
    // counts as passing.
    throw ApiError(reply.Outcome == HttpOutcome::ProtocolError ? reply.Status : ApiError::None, reply.Error);
}

// A 503 or a missing status is transient; a 404 isn't, nor is an exception that isn't an ApiError.
bool GameServerVisitor::IsTransient(const std::exception& error) const
{
    const auto* refused = dynamic_cast<const ApiError*>(&error);
    return refused && (refused->StatusCode() == ApiError::None || refused->StatusCode() >= 500);
}

} // namespace Partners
