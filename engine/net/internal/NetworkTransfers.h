#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Subscription.h"
#include "engine/net/HttpMessage.h"

#include <memory>
#include <vector>

namespace Engine
{

/// Exchanges that run over the real network. They move on once a frame, and nothing here ever blocks. When the program
/// ends, so do they.
class NetworkTransfers
{
public:
    NetworkTransfers();
    ~NetworkTransfers();
    NetworkTransfers(const NetworkTransfers&) = delete;
    NetworkTransfers& operator=(const NetworkTransfers&) = delete;

    /// `place` is what errors say of the address.
    Task<HttpReply> Start(HttpRequest request, std::string place, Token token);

private:
    class Transfer;

    void Poll();
    std::unique_ptr<Transfer> Take(const Transfer* transfer);
    void CancelAll();

    void* multi;
    std::vector<std::unique_ptr<Transfer>> running;
    Subscription step, exit;
    bool isOver = false;
};

} // namespace Engine
