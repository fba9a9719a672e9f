#pragma once

#include "engine/data/TypeOf.h"

namespace KV
{

struct EmojiSaveData
{
    bool IsMuted = false; // the opponents' emoji
};
BOOST_DESCRIBE_STRUCT(EmojiSaveData, (), (IsMuted))

} // namespace KV
