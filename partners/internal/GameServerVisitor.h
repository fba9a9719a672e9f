#pragma once

#include "engine/debug/DebugPage.h"
#include "partners/GameServerClient.h"

#include <memory>
#include <string>

namespace Partners
{

/// Lets developers speak with any game server from the debug panel, with an account of this data folder that isn't the
/// player's: it uploads a vehicle, and lists the people whom the league's table shows.
class GameServerVisitor : public Engine::Living, public IHttpAdapter
{
public:
    /// The page must go first.
    void AddOptions(Engine::DebugPage& page);

    Engine::Task<std::string> Send(std::string method, std::string uri, Engine::HttpHeaders headers,
                                   std::optional<std::string> body, int timeoutSeconds, Engine::Token token) override;
    bool IsTransient(const std::exception& error) const override;

private:
    Engine::Task<> Note(Engine::Task<std::string> question);
    Engine::Task<std::string> UploadVehicle();
    Engine::Task<std::string> ListPlayers();
    Engine::Task<> SignIn();
    Engine::Task<std::string> Call(std::string procedure, std::string body);

    std::string address = "https://server.internal", answer; // the last one, for the page
    std::shared_ptr<GameServerClient> client;
    std::shared_ptr<Session> session;
};

} // namespace Partners
