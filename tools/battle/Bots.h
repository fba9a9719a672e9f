#pragma once

#include "engine/host/Application.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// In steps as long as those of the physics, so that a seed always plays the same battle.
template <class T>
T Finish(Application& application, const Task<T>& task)
{
    while (!task.IsDone())
        application.Step(1.0 / 50);
    return task.Result();
}

/// Lets bots play the real game against each other, once with a story, or often with a table.
int PlayBots(const Settings& given);

extern const Setting BotsSetting, DuelsSetting;

} // namespace KV
