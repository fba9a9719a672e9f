#include "engine/core/ClassName.h"
#include "engine/data/Assets.h"
#include "engine/data/Localization.h"
#include "engine/data/TypeRegistry.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/ScopeComponent.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/SampleViewModel.h"
#include "engine/ui/Text.h"
#include "engine/ui/ViewModelComponent.h"
#include "tests/game/app/PlayedGame.h"

#include <algorithm>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <set>

using namespace KV;
using namespace KV::Skarnhold;

namespace
{

/// Texts that read alike in both languages, and why.
const std::set<std::string> Untranslated{};

std::string SampleOf(const TypeInfo& viewModel, int depth);

/// All flags are set, so that all parts of a view show; texts are translated, numbers are 7.
std::string SampleOfMember(const TypeInfo& handle, int depth)
{
    if (!handle.HasElement()) return "\"()\"";
    const TypeInfo& value = handle.Element();
    if (value.Is(TypeOf<ViewModel>())) return "[" + SampleOf(value, depth) + "]";
    if (value.Kind() == TypeKind::Pointer) return SampleOf(value.Element(), depth);
    if (value == TypeOf<LocalizedString>()) return "\"@Settings/Title\"";
    return value.Kind() == TypeKind::Bool ? "true" : value.Kind() == TypeKind::Text ? "\"7\"" : "7";
}

std::string SampleOf(const TypeInfo& viewModel, int depth = 0)
{
    std::string sample = fmt::format("{{\"$type\":\"{}\"", viewModel.Name());
    for (const Member& member : viewModel.Members())
        if (member.Type().Kind() == TypeKind::Bindable && depth < 4)
            sample += fmt::format(",\"{}\":{}", member.Name, SampleOfMember(member.Type(), depth + 1));
    return sample + "}";
}

/// What a view says, by the place where it says it.
std::vector<std::string> TextsOf(SceneObject& view)
{
    std::vector<Text*> controls;
    view.GetAllInChildren<Text>(controls, Inactive::Include);
    std::vector<std::string> texts;
    for (const Text* control : controls)
        texts.push_back(control->Content.ToText());
    return texts;
}

bool HasLetters(const std::string& text)
{
    return std::ranges::any_of(text, [](unsigned char letter) { return std::isalpha(letter) || letter >= 0x80; });
}

TEST(Languages, ReachEveryTextOfEveryScreen)
{
    PlayedGame game;
    game.BeginAndLoad();
    Localization& languages = *Localization::Find();
    SceneObject& sheet = Scenes::Current().Active().Create("Sheet");
    sheet.Add<RectTransform>();
    sheet.Add<Canvas>();
    auto& holder = sheet.Add<ViewModelComponent>();

    int seen = 0;
    for (const TypeInfo* type : TypeRegistry::Current().Derived(TypeOf<UIView>()))
    {
        const auto model = Assets::Current().Find<SceneObject>(fmt::format("UI/{}", type->Name()));
        if (!model) continue;
        holder.SetViewModel(SampleViewModel::FromJson(SampleOf(model->Get<UIView>()->ViewModelType())));
        SceneObject& view = *Instantiate(model, {.Active = false, .Parent = &sheet});
        InjectHierarchy(game.Get<Scope>(), view);
        view.SetActive(true);

        languages.Select("en");
        const std::vector<std::string> english = TextsOf(view);
        languages.Select("de");
        const std::vector<std::string> german = TextsOf(view);
        ASSERT_EQ(english.size(), german.size());
        for (std::size_t i = 0; i < english.size(); i++)
            if (HasLetters(english[i]) && !Untranslated.contains(english[i]))
                EXPECT_NE(english[i], german[i]) << type->Name();
        seen += static_cast<int>(english.size());
        Destroy(view);
        game.Play(0.05);
    }
    EXPECT_GT(seen, 10);
}

} // namespace
