/*
 * Runs a band of light across the element, driven by one clock. Below 0 there is no band; up to
 * Seconds it crosses, then it waits for Pause and starts again at 0. Stop lets the present
 * crossing finish, Clear ends it at once.
 */
#include "engine/ui/Shimmer.h"

#include "engine/core/Clock.h"

namespace Engine
{

void Shimmer::OnEnabled()
{
    Graphic::OnEnabled();
    Clear();
    if (PlayOnEnable) Play();
}

void Shimmer::Play()
{
    isPlaying = true;
    if (time < 0) time = 0;
}

void Shimmer::Clear()
{
    isPlaying = false;
    time = -1;
    Redraw();
}

void Shimmer::Update()
{
    if (time < 0) return;
    // Taken before the clock advances, so the frame that ends a crossing still redraws and removes
    // the band.
    const bool wasSeen = time < Seconds;
    time += static_cast<float>(Clock::Current().UnscaledDelta());
    if (wasSeen) Redraw();
    if (time >= Seconds && !isPlaying)
        time = -1;
    else if (time >= Seconds + Pause)
        time = 0;
}

/// Two slanted strips, bright where they meet, cut off at the element's edges.
void Shimmer::Draw(CanvasMesh& mesh)
{
    if (time < 0 || time >= Seconds || Seconds <= 0) return;
    const Rect place = Element().GetRect();
    const float lean = Slant * place.Size().y;
    // The band starts and ends just outside: for a place 200 wide from 0, a lean of 35 and a width
    // of 90, middle runs from -80 to 245.
    const float middle = place.Min.x - lean - Width / 2 + (place.Size().x + lean + Width) * time / Seconds;
    const Engine::Color clear{Color.r, Color.g, Color.b, 0};
    for (const float side : {-1.f, 1.f})
    {
        const float edge = middle + side * Width / 2;
        mesh.AddPart(place, Radius,
                     {{{middle, place.Min.y}, Color},
                      {{middle + lean, place.Max.y}, Color},
                      {{edge + lean, place.Max.y}, clear},
                      {{edge, place.Min.y}, clear}});
    }
}

} // namespace Engine
