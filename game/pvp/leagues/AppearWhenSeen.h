#pragma once

#include "engine/async/Tween.h"
#include "engine/ui/ScrollView.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Lets an element of a scrolled list pop up as it comes into view from above. What comes from below, or is there from
/// the beginning, just stands there.
class AppearWhenSeen : public Component
{
public:
    float showDuration = 0.2f; // seconds

    void OnEnabled() override;
    void OnDisabled() override;
    void LateUpdate() override;

    static void Mark(Marks<AppearWhenSeen>& marks) { marks.Needs<RectTransform>(); }

private:
    void Scale(float value) { GetTransform().SetLocalScale({value, value, 1}); }

    bool isNew = true, isSeen = true;
    Tween appearing;

    BOOST_DESCRIBE_CLASS(AppearWhenSeen, (Component), (showDuration), (), ())
};

} // namespace KV
