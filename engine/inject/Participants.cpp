/*
 * Keeps the called services of one scope in a list and walks it for each role. `Join` fills the
 * list, `InitializeAll` sorts it once and moves the stage on, and each `Tick` first starts whoever
 * is new. The walks go by index up to the count at their start, so the list may grow or be cleared
 * during a call.
 */
#include "engine/inject/Participants.h"

#include "engine/core/Log.h"

#include <algorithm>

namespace Engine
{

void Participants::Join(const Service& service, std::size_t place)
{
    const RolesPlayed& roles = service.Roles;
    // Who joins during the Initialize walk gets only Initialize here, and is in the list when the
    // PostInitialize walk takes its count.
    if (stage >= Stage::Initializing && roles.Initializable) roles.Initializable->Initialize();
    if (stage >= Stage::PostInitializing && roles.PostInitializable) roles.PostInitializable->PostInitialize();
    participants.push_back({roles, service.Life, place});
}

void Participants::InitializeAll()
{
    // Services are made when somebody needs them, so they join out of order. Sorting any later
    // would move entries across `started`.
    std::ranges::stable_sort(participants, {}, &Participant::Place);
    stage = Stage::Initializing;
    InitializeEach(&RolesPlayed::Initializable, &IInitializable::Initialize);
    stage = Stage::PostInitializing;
    InitializeEach(&RolesPlayed::PostInitializable, &IPostInitializable::PostInitialize);
    stage = Stage::Running;
}

template <class Role>
void Participants::InitializeEach(Role* RolesPlayed::* role, void (Role::*call)())
{
    const std::size_t count = participants.size();
    for (std::size_t i = 0; i < std::min(count, participants.size()); i++)
        if (Role* participant = participants[i].Roles.*role) (participant->*call)();
}

void Participants::Tick(TickPhase phase)
{
    StartNew();
    switch (phase)
    {
    case TickPhase::Fixed:
        return TickEach(&RolesPlayed::FixedTickable, &IFixedTickable::FixedTick);
    case TickPhase::Update:
        return TickEach(&RolesPlayed::Tickable, &ITickable::Tick);
    case TickPhase::Late:
        return TickEach(&RolesPlayed::LateTickable, &ILateTickable::LateTick);
    case TickPhase::PostLate:
        return TickEach(&RolesPlayed::PostLateTickable, &IPostLateTickable::PostLateTick);
    }
}

void Participants::StartNew()
{
    // The size is read anew, so those that join during a Start are started too. `started` moves on
    // before the call: a Start that fails isn't repeated.
    while (started < participants.size())
        Call(started++, &RolesPlayed::Startable, &IStartable::Start);
}

template <class Role>
void Participants::TickEach(Role* RolesPlayed::* role, void (Role::*tick)())
{
    const std::size_t count = participants.size();
    for (std::size_t i = 0; i < std::min(count, participants.size()); i++)
        Call(i, role, tick);
}

template <class Role>
void Participants::Call(std::size_t index, Role* RolesPlayed::* role, void (Role::*call)())
{
    Role* participant = participants[index].Roles.*role;
    if (!participant) return;
    const Ref<Living> life = participants[index].Life; // the list may change meanwhile
    // Passes over a Living object that has gone. One with an empty Life can't be checked and is
    // called.
    if (!life.IsEmpty() && !life) return;
    LogErrors([&] { (participant->*call)(); }, life.Get());
}

} // namespace Engine
