/*
 * Enters the widget types in the engine's type registry, so that authored views can use them by
 * name, as in `"$type": "PopUpTrack"`. RegisterWidgetTypes is the way in: it runs the helpers for
 * operators, binders and layouts, then adds the remaining types itself. No state is kept here;
 * everything goes into the registry that the caller passes.
 */
#include "game/hud/widgets/WidgetTypes.h"

#include "game/hud/widgets/AdBanner.h"
#include "game/hud/widgets/Binders.h"
#include "game/hud/widgets/BindingOperators.h"
#include "game/hud/widgets/DelayedFillSlider.h"
#include "game/hud/widgets/EllipsisLabel.h"
#include "game/hud/widgets/FadingContent.h"
#include "game/hud/widgets/KeyboardAvoidance.h"
#include "game/hud/widgets/Layouts.h"
#include "game/hud/widgets/MeshEffects.h"
#include "game/hud/widgets/Placement.h"
#include "game/hud/widgets/ProgressFillAnimation.h"
#include "game/hud/widgets/RewardedAdButtonViewModel.h"
#include "game/hud/widgets/Ring.h"

namespace KV
{

namespace
{

// The list is kept by hand: a new operator needs its own line here to be registered.
void RegisterOperators(Engine::TypeRegistry& types)
{
    types.Add<BoolToFloatOperator>();
    types.Add<ItemTypeToBoolOperator>();
    types.Add<LocalizedStringConstantOperator>();
    types.Add<LocalizedStringDecorateCommandOperator>();
    types.Add<IntIsEvenOperator>();
    types.Add<IntToBoolOperator>();
    types.Add<IntToCompactFormatOperator>();
    types.Add<IntToThousandSeparatorFormatOperator>();
    types.Add<PriceISOToFormattedStringOperator>();
    types.Add<TimeSpanToDaysStringOperator>();
    types.Add<TimeSpanToHoursStringOperator>();
    types.Add<TimeSpanToMinutesStringOperator>();
    types.Add<TimeSpanToSecondsStringOperator>();
    types.Add<PixelsToUIUnitsOperator>();
    types.Add<LoadResourceGameObjectOperator>();
}

/// Also those that no view uses yet: authors may.
void RegisterBinders(Engine::TypeRegistry& types)
{
    types.Add<FloatToLocalYBinder>();
    types.Add<MeshRendererTextureBinder>();
    types.Add<GlyphtextExtraBinder>();
    types.Add<GlyphtextCanvixExtraBinder>();
    types.Add<LocalizeVariableBinder>();
    types.Add<InstantiateGameObjectBinder>();
    types.Add<EaselineAnimationBinder>();
    types.Add<ShimmerfxTweenerBinder>();
    types.Add<SparkfieldBinder>();
    // This binder needs a ProgressFillAnimation beside it, which RegisterWidgetTypes adds further
    // down.
    types.Add<ProgressFillAnimationBinder>();
    // This one and the next work as a pair: the first gives a command a ScreenAnchor, the second
    // places its element by one.
    types.Add<ButtonAnchorBinder>();
    types.Add<ScreenAnchorPlacementBinder>();
    types.Add<OutsidePointerPressBinder>();
    types.Add<TransientHintBinder>();
    types.Add<ChildAlignmentBinder>();
}

void RegisterLayouts(Engine::TypeRegistry& types)
{
    types.Add<CenteredGridLayoutGroup>();
    types.Add<CenteredRowsLayoutGroup>();
    types.Add<ContentHeightVerticalLayoutGroup>();
    types.Add<LayoutContentProxy>();
    types.Add<ScrollViewMaxHeight>();
}

} // namespace

// No type is added twice across this function and its helpers, so look through the helpers before
// adding one here.
void RegisterWidgetTypes(Engine::TypeRegistry& types)
{
    RegisterOperators(types);
    RegisterBinders(types);
    RegisterLayouts(types);
    types.Add<DelayedFillSlider>();
    types.Add<EllipsisLabel>();
    types.Add<FadingContent>();
    types.Add<KeyboardAvoidance>();
    types.Add<SpritePivotOffset>();
    types.Add<Skew>();
    types.Add<ProgressFillAnimation>();
    // This transition plays a TweenAnimation; the three types after it are tracks for such an
    // animation.
    types.Add<EaselineAnimationTransition>();
    types.Add<RectTransformAnchoredPositionAnimation>();
    types.Add<PopUpTrack>();
    types.Add<TransformOrbitAnimation>();
    // Views bind to its described members, such as IsReady, but the instances come from
    // RewardedAdButtonViewModelFactory, because the constructor is private and needs the adverts
    // service.
    types.Add<RewardedAdButtonViewModel>();
    types.Add<Ring>();
    types.Add<BottomAdBannerMarginsProvider>();
    types.Add<AdBannerLayoutElement>();
}

} // namespace KV
