#pragma once

#include "engine/core/Ease.h"
#include "engine/core/Event.h"
#include "engine/render/camera/VirtualCamera.h"

#include <string>
#include <vector>

namespace Engine
{

class Camera;

/// How long one view takes to become another. The names are those of the virtual cameras' objects; an empty one fits
/// all.
struct CameraBlend
{
    std::string From, To;
    float Seconds = 0; // 0 cuts

    bool operator==(const CameraBlend&) const = default;
    BOOST_DESCRIBE_CLASS(CameraBlend, (), (From, To, Seconds), (), ())
};

/// Beside the real camera: moves it to what the virtual cameras describe, once a frame after all LateTicks, in the
/// battle's time. Another view is blended in, and both go on meanwhile. Switched off it changes nothing.
class CameraBrain : public Component
{
public:
    float BlendSeconds = 0.6f;
    Ease BlendEase = Ease::InOutSine;
    std::vector<CameraBlend> Blends; // exceptions; the first that fits counts

    /// It has a part in the picture.
    bool IsLive(const VirtualCamera& camera) const;

    bool IsBlending() const { return views.size() > 1; }

    /// The next view is there at once, without a blend.
    void Cut() { views.clear(); }

    Camera& Output() const;

    /// After the real camera has moved.
    static Event<CameraBrain&> Updated;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    /// Lies over the views below it, and covers them at the end.
    struct View
    {
        Ref<VirtualCamera> Camera;
        std::string Name;
        CameraState State; // stays when the camera goes
        float Seconds = 0; // that the blend takes
        float Passed = 0;
    };

    void Show();
    void Choose();
    CameraState Mix(float seconds);
    float SecondsBetween(const std::string& from, const std::string& to) const;

    std::vector<View> views;
    Subscription step;

    BOOST_DESCRIBE_CLASS(CameraBrain, (Component), (BlendSeconds, BlendEase, Blends, Cut), (), ())
};

} // namespace Engine
