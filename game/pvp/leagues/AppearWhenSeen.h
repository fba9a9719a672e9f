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
    bool showRotation = false; // it also swings, this far in degrees and for so long
    Vec3 showRotationPunch{0, 0, 2};
    float showRotationDuration = 1;
    float showRotationVibrato = 3; // swings
    float showRotationElasticity = 0.5f;

    void OnEnabled() override;
    void OnDisabled() override;
    void LateUpdate() override;

    static void Mark(Marks<AppearWhenSeen>& marks) { marks.Needs<RectTransform>(); }

private:
    void Scale(float value) { GetTransform().SetLocalScale({value, value, 1}); }

    void Show();
    void Stop();

    bool isSeen = true;
    Tween appearing, swinging;
    Quaternion rest; // before it swung

    BOOST_DESCRIBE_CLASS(AppearWhenSeen, (Component),
                         (showDuration, showRotation, showRotationPunch, showRotationDuration, showRotationVibrato,
                          showRotationElasticity),
                         (), ())
};

} // namespace KV
