/*
 * Registers the UI classes with the type registry and teaches the asset store to answer names of
 * sprites, text styles and colours. The two theme lookups are handed to the store as functions
 * that look for the theme on each call, so it need not be there when they are installed. Without a
 * theme, or for a name it lacks, they return null or nullopt.
 */
#include "engine/ui/UiTypes.h"

#include "engine/data/Assets.h"
#include "engine/data/TypeRegistry.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/FadeTransition.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ItemList.h"
#include "engine/ui/Mask.h"
#include "engine/ui/OnScreenButton.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Shimmer.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TweenAnimation.h"
#include "engine/ui/UiParticles.h"
#include "engine/ui/binding/Bindings.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "engine/ui/binding/When.h"
#include "engine/ui/layout/Grid.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LineGroup.h"
#include "engine/ui/layout/SafeArea.h"
#include "engine/ui/text/LocalizedLabel.h"
#include "engine/ui/text/Text.h"

namespace Engine
{

void RegisterUiTypes(TypeRegistry& types)
{
    types.Add<RectTransform>();
    types.Add<Canvas>();
    types.Add<CanvasGroup>();
    types.Add<InputReceiver>();
    types.Add<Mask>();
    types.Add<SafeArea>();

    types.Add<LayoutElement>();
    types.Add<Fit>();
    types.Add<Row>();
    types.Add<Column>();
    types.Add<Grid>();

    types.Add<Sprite>();
    types.Add<Image>();
    types.Add<RawImage>();
    types.Add<Font>();
    types.Add<TextStyle>();
    types.Add<Theme>();
    types.Add<LocalizedLabel>();
    types.Add<Text>();

    types.Add<Button>();
    types.Add<Switch>();
    types.Add<Slider>();
    types.Add<ScrollView>();
    types.Add<OnScreenButton>();

    types.Add<InputField>();
    types.Add<Shimmer>();
    types.Add<UiParticles>();

    types.Add<FadeTransition>();
    types.Add<TweenAnimation>();
    types.Add<PositionTrack>();
    types.Add<RotationTrack>();
    types.Add<ScaleTrack>();
    types.Add<AlphaTrack>();
    types.Add<ColorTrack>();
    types.Add<ActiveTrack>();
    types.Add<CallTrack>();

    types.Add<Bindings>();
    types.Add<ViewModelComponent>();
    types.Add<When>();
    types.Add<ItemPicker>();
    types.Add<ItemList>();
}

void AddUiNames(Assets& assets)
{
    AddSprites(assets);
    // The store is captured by reference here and for the colours, so it has to stay at its
    // address while these functions can be called.
    assets.AddMaker<TextStyle>([&assets](const std::string& name) {
        const auto theme = assets.Find<Theme>(Theme::Path);
        const auto* found = theme ? theme->TextStyles.Find(name) : nullptr;
        // The table's entries are themselves pointers to styles: found points at the entry, and
        // one dereference gives the style to hand out.
        return found ? *found : nullptr;
    });
    assets.FindColor = [&assets](std::string_view name) -> std::optional<Color> {
        // Texts that start with # or { are turned away before the theme is looked up, so a theme
        // colour with such a name would not be found.
        if (name.starts_with('#') || name.starts_with('{')) return std::nullopt;
        const auto theme = assets.Find<Theme>(Theme::Path);
        const Color* found = theme ? theme->Colors.Find(name) : nullptr;
        // Copied out, because found points into the theme, which this function holds only until it
        // returns.
        return found ? std::optional(*found) : std::nullopt;
    };
}

} // namespace Engine
