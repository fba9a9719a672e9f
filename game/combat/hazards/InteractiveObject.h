#pragma once

#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Answers when somebody touches or shoots it. Hits on it are booked.
class InteractiveObject : public Component
{
    BOOST_DESCRIBE_CLASS(InteractiveObject, (Component), (), (), ())
};

} // namespace KV
