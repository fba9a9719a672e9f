#pragma once

#include "engine/host/Settings.h"

namespace KV
{

/// Lets bots play the real game against each other, once with a story, or often with a table.
int PlayBots(const Engine::Settings& given);

extern const Engine::Setting BotsSetting, DuelsSetting;

} // namespace KV
