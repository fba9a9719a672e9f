#pragma once

#include "engine/inject/Recipe.h"
#include "engine/inject/Scope.h"

#include <cstddef>
#include <vector>

namespace Engine
{

/// Calls the services of one scope in their roles. A walk ends when the scope does, and passes over what joined during
/// it.
class Participants
{
public:
    /// While the scope is being built, all are initialised together; who joins later is initialised at once.
    void Join(const Service& service, std::size_t place);

    /// Sorts them by the places of their registrations and lets the first error through.
    void InitializeAll();

    /// Starts those that haven't been started, then ticks all. Errors are logged.
    void Tick(TickPhase phase);

    void Clear() { participants.clear(); }

private:
    enum class Stage
    {
        Joining,
        Initializing,
        PostInitializing,
        Running
    };

    struct Participant
    {
        RolesPlayed Roles;
        Ref<Living> Life;
        std::size_t Place;
    };

    template <class Role>
    void InitializeEach(Role* RolesPlayed::* role, void (Role::*call)());
    template <class Role>
    void TickEach(Role* RolesPlayed::* role, void (Role::*tick)());
    template <class Role>
    void Call(std::size_t index, Role* RolesPlayed::* role, void (Role::*call)());
    void StartNew();

    std::vector<Participant> participants;
    std::size_t started = 0;
    Stage stage = Stage::Joining;
};

} // namespace Engine
