#pragma once

#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Of the present frame. Between two steps it is drawn for this alone, so that all others take no time.
inline Picture TakePicture()
{
    if (!Application::Current().IsStepped()) return CaptureFrame();
    Graphics& graphics = Graphics::Current();
    graphics.DrawsFrames = true;
    Application::Current().Redraw();
    graphics.DrawsFrames = false;
    return CaptureFrame();
}

} // namespace KV
