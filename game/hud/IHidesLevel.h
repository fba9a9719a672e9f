#pragma once

namespace KV
{

/// For windows that cover the whole level: it sleeps while one of them is in charge of the screen.
class IHidesLevel
{
public:
    virtual ~IHidesLevel() = default;
};

/// For windows behind which one sees another scene in its place.
class IShowsScene : public IHidesLevel
{};

} // namespace KV
