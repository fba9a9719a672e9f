#pragma once

#include "engine/core/Living.h"
#include "game/common/UsingEngine.h"
#include "partners/GameServerClient.h"

namespace KV
{

/// Carries the calls of the game server's library over the game's own network.
class PvpServerHttpAdapter : public Living, public Partners::IHttpAdapter
{
public:
    Task<std::string> Send(std::string method, std::string uri, HttpHeaders headers, std::optional<std::string> body,
                           int timeoutSeconds, Token token) override;

    bool IsTransient(const std::exception& error) const override;
};

} // namespace KV
