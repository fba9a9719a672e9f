#pragma once

#include "engine/inject/Scope.h"
#include "game/core/commands/ICommand.h"

namespace KV
{

/// Makes commands that see the services of this scope:
///
///     commands.Create<OpenShopCommand>()->WithSection(section).Execute();
///     co_await commands.Create<OpenShopCommand>()->WithSection(section).ExecuteAsync();
///
/// Each scope has a factory of its own. Every call gives a new command, made for one execution.
class CommandsFactory : public Living
{
public:
    explicit CommandsFactory(Scope& scope) : scope(scope) {}

    template <std::derived_from<ICommand> T>
    std::shared_ptr<T> Create()
    {
        return scope.Create<T>();
    }

private:
    Scope& scope;
};

} // namespace KV
