#pragma once

#include "engine/ui/Graphic.h"

namespace Engine
{

/// A band of light that runs across its element every few seconds: "look here". On a child that fills a button or card.
class Shimmer : public Graphic
{
public:
    bool PlayOnEnable = true;
    float Seconds = 0.8f; // for one way across
    float Pause = 2.5f;   // until the next one
    float Width = 90;     // of the band
    float Slant = 0.35f;  // how far its upper end leans to the right, as a share of the height
    float Radius = 0;     // of the element's corners

    void Play();

    /// After the present way across.
    void Stop() { isPlaying = false; }

    /// At once.
    void Clear();

    Shimmer()
    {
        Color = {1, 1, 1, 0.45f};
        IsTouchTarget = false;
    }

    void OnEnabled() override;
    void Update() override;
    void Draw(CanvasMesh& mesh) override;

private:
    float time = -1; // since the band came in; below 0 there is none
    bool isPlaying = false;

    BOOST_DESCRIBE_CLASS(Shimmer, (Graphic), (PlayOnEnable, Seconds, Pause, Width, Slant, Radius, Play, Stop, Clear),
                         (), ())
};

} // namespace Engine
