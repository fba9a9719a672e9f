#pragma once

#include "engine/data/TypeOf.h"
#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Wind that one sees and hears.
class WindEffectController : public Component
{
    BOOST_DESCRIBE_CLASS(WindEffectController, (Component), (), (), ())
};

} // namespace KV
