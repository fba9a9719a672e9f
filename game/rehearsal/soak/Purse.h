#pragma once

#include "game/common/UsingEngine.h"
#include "game/core/inventory/ItemValue.h"

#include <optional>
#include <string>

namespace KV
{

/// One of the player's currencies, as the log tells of it: each change must begin where the last one has ended, also
/// when the game was killed in between.
class Purse
{
public:
    Purse(ItemType item, const char* event);

    /// False for a change that begins elsewhere.
    bool Hear(const std::string& text);

    /// Whether the player of the running game has what he was given.
    bool IsRight() const;

private:
    ItemType item;
    std::string format;
    std::optional<int> content;
};

} // namespace KV
