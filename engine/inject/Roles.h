#pragma once

namespace Engine
{

/// What a service may implement to be called by its scope, no matter under which names it is registered. All calls come
/// in order of registration, and `Dispose` in reverse order of creation.

/// Called when all services of the scope that have a role are made.
class IInitializable
{
public:
    virtual ~IInitializable() = default;
    virtual void Initialize() = 0;
};

/// Called when every `Initialize` of the scope is done.
class IPostInitializable
{
public:
    virtual ~IPostInitializable() = default;
    virtual void PostInitialize() = 0;
};

/// Called once, before the scope's first tick of any kind.
class IStartable
{
public:
    virtual ~IStartable() = default;
    virtual void Start() = 0;
};

/// Called in each fixed step, before the components' `FixedUpdate`.
class IFixedTickable
{
public:
    virtual ~IFixedTickable() = default;
    virtual void FixedTick() = 0;
};

/// Called in each frame, after the components' `Update`.
class ITickable
{
public:
    virtual ~ITickable() = default;
    virtual void Tick() = 0;
};

/// Called in each frame, after the components' `LateUpdate`.
class ILateTickable
{
public:
    virtual ~ILateTickable() = default;
    virtual void LateTick() = 0;
};

/// Called in each frame when the cameras stand.
class IPostLateTickable
{
public:
    virtual ~IPostLateTickable() = default;
    virtual void PostLateTick() = 0;
};

/// Called once when the scope ends. The services that were made before this one still work.
class IDisposable
{
public:
    virtual ~IDisposable() = default;
    virtual void Dispose() = 0;
};

} // namespace Engine
