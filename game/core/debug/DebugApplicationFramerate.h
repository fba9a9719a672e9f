#pragma once

#include "engine/host/Application.h"
#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Sets the frame rate of a scene made for trying something out.
class DebugApplicationFramerate : public Component
{
public:
    void OnCreated() override { Application::Current().TargetFrameRate = targetFramerate; }

private:
    int targetFramerate = 60;

    BOOST_DESCRIBE_CLASS(DebugApplicationFramerate, (Component), (), (), (targetFramerate))
};

} // namespace KV
