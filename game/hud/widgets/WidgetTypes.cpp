#include "game/hud/widgets/WidgetTypes.h"

#include "game/hud/widgets/ProgressFillAnimation.h"
#include "game/hud/widgets/RewardedAdButtonViewModel.h"

namespace KV
{

void RegisterWidgetTypes(Engine::TypeRegistry& types)
{
    types.Add<ProgressFillAnimation>();
    types.Add<ProgressFillAnimationBinder>();
    types.Add<RewardedAdButtonViewModel>();
}

} // namespace KV
