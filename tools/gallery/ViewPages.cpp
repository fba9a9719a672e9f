/*
 * Draws single view files outside the game, as pictures or in a window, with sample values in
 * place of live data. ViewStage brings up an application, its assets, a language and a canvas, and
 * puts the view below it; Draw then steps and captures it, while Play hands control to the
 * application. A stage keeps one screen for life, so a page that is wanted on several screens gets
 * a new stage for each.
 */
#include "tools/gallery/ViewPages.h"

#include "engine/core/Files.h"
#include "engine/data/Assets.h"
#include "engine/data/Localization.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/host/Folders.h"
#include "engine/render/Graphics.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/binding/SampleViewModel.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "engine/ui/text/Font.h"
#include "game/app/GameTypes.h"
#include "tools/gallery/Stage.h"

#include <cstdio>
#include <optional>

using namespace Engine;

namespace Gallery
{

namespace
{

std::filesystem::path PagesFolder()
{
    return FindAssetFolders().back().parent_path() / "tools/gallery/views";
}

// Where no values file is chosen, it takes the one among the pages: Gallery/Lists reads
// Gallery/Lists.values in PagesFolder(). A file that can't be read gives an empty view model and
// no error.
std::shared_ptr<ViewModel> ReadValues(const std::string& path, const std::filesystem::path& values)
{
    const std::optional<std::string> text = ReadFile(values.empty() ? PagesFolder() / (path + ".values") : values);
    return text ? SampleViewModel::FromJson(*text) : std::make_shared<ViewModel>();
}

/// A view on a canvas of its own, with sample values in place of its view model.
class ViewStage
{
public:
    ViewStage(const ViewChoice& view, const Screen& screen, const char* display)
        : application({{"display", display}, {"size", screen.Size()}})
    {
        application.Device().SafeMargins.Top = screen.TopMargin;
        application.Device().SafeMargins.Bottom = screen.BottomMargin;
        KV::AddGameDecoders(assets);
        Font::SetDefault(assets.Load<Font>("Fonts/Text"));
        localization.emplace(assets);
        localization->Select(view.Language);
        Pointers::Current();

        SceneObject& sheet = Scenes::Current().Active().Create("Sheet");
        sheet.Add<RectTransform>();
        // Phone gives 17280 > 17280, which is false, so 0; Wide gives 25600 > 18000, so 1.
        sheet.Add<Canvas>().MatchHeight = MatchHeightOf(screen);
        sheet.Add<InputReceiver>();
        sheet.Add<ViewModelComponent>().SetViewModel(ReadValues(view.Path, view.Values));
        Instantiate(assets.Load<SceneObject>(view.Path), {.Parent = &sheet});
    }

    Picture Draw()
    {
        for (int i = 0; i < 5; i++)
            application.Step(0.1);
        return CaptureFrame();
    }

    void Play() { application.Run(); }

private:
    // The order matters: assets is built from types, and is destroyed before them and before the
    // application. The localization comes last, since it is given assets that already have the
    // game's decoders.
    KV::GameTypes types;
    Application application;
    Assets assets{types, ViewFolders()};
    std::optional<Localization> localization;
};

} // namespace

std::vector<std::filesystem::path> ViewFolders()
{
    std::vector<std::filesystem::path> all = FindAssetFolders();
    all.push_back(PagesFolder());
    return all;
}

Picture DrawView(const ViewChoice& view, const Screen& screen)
{
    return ViewStage(view, screen, "offscreen").Draw();
}

void PlayView(const ViewChoice& view)
{
    ViewStage(view, {"window", 540, 960}, "window").Play();
}

void DrawViewPages(const std::filesystem::path& folder)
{
    for (const auto& file : std::filesystem::directory_iterator(PagesFolder() / "Gallery"))
    {
        if (file.path().extension() != ".json") continue;
        const std::string name = file.path().stem().string();
        std::printf("%-14s", name.c_str());
        for (const Screen& screen : {Phone, Tall, Wide})
        {
            // Named, since MeasureFrame below needs the stage alive after its picture is saved.
            ViewStage stage({"Gallery/" + name}, screen, "offscreen");
            stage.Draw().Save(folder / (name + ", " + screen.Name + ".png"));
            std::printf(" %s %.1f ms", screen.Name, MeasureFrame());
        }
        std::printf("\n");
    }
}

} // namespace Gallery
