#pragma once

#include "engine/core/Living.h"
#include "engine/debug/DebugPage.h"
#include "engine/inject/Roles.h"
#include "game/common/UsingEngine.h"

#include <optional>
#include <string>

namespace KV
{

/// Base of the pages through which developers reach into the running game. Registered in the root scope, a page is on
/// the debug panel for as long as that lives.
class DebugOptions : public Living, public IInitializable, public IDisposable
{
public:
    void Initialize() override { AddOptions(page.emplace(name)); }

    void Dispose() override { page.reset(); }

protected:
    explicit DebugOptions(std::string name) : name(std::move(name)) {}

    /// Category and name of an option are fixed: scripted runs use them as paths.
    virtual void AddOptions(DebugPage& page) = 0;

    std::optional<DebugPage> page;

private:
    std::string name;
};

} // namespace KV
