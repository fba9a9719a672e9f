#pragma once

#include "game/levels/LevelsProgressionConfig.h"

namespace KV
{

/// Whether a seed shuffles the campaign well: no place ever comes twice in a row, and none stays away for 50 levels.
bool KeepsPlacesVaried(const LevelsProgressionConfig& campaign, int seed);

/// The first one from `first` on that does. It is one of a hundred million or more, so all workers look for it.
int FindCampaignSeed(const LevelsProgressionConfig& campaign, int first);

} // namespace KV
