#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/LocalizedLabel.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Counts in the text beside it, "{count}", how often an authored event was raised.
class EventCounter : public Component
{
public:
    void Count() { Get<LocalizedLabel>()->SetVariable("count", ++count); }

    void OnEnabled() override { Get<LocalizedLabel>()->SetVariable("count", count); }

    static void Mark(Marks<EventCounter>& marks) { marks.Needs<LocalizedLabel>(); }

private:
    int count = 0;

    BOOST_DESCRIBE_CLASS(EventCounter, (Component), (Count), (), ())
};

} // namespace KV
