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
#include "engine/ui/SampleViewModel.h"
#include "engine/ui/ViewModelComponent.h"
#include "game/app/GameTypes.h"

#include <cstdio>

using namespace Engine;

namespace Gallery
{

namespace
{

const std::filesystem::path Pages = "tools/gallery/views";

std::shared_ptr<ViewModel> ReadValues(const std::string& path, const std::filesystem::path& values)
{
    const std::optional<std::string> text = ReadFile(values.empty() ? Pages / (path + ".values") : values);
    return text ? SampleViewModel::FromJson(*text) : std::make_shared<ViewModel>();
}

} // namespace

Picture DrawView(const std::string& path, const Screen& screen, const std::filesystem::path& values,
                 const std::string& language)
{
    TypeRegistry types;
    KV::RegisterGameTypes(types);
    Application application(
        {{"display", "offscreen"}, {"width", std::to_string(screen.Width)}, {"height", std::to_string(screen.Height)}});
    application.Device().SafeMargins.Top = screen.TopMargin;
    application.Device().SafeMargins.Bottom = screen.BottomMargin;
    std::vector<std::filesystem::path> folders = FindAssetFolders();
    folders.push_back(Pages);
    Assets assets(types, folders);
    KV::AddGameDecoders(assets);
    Localization localization(assets);
    localization.Select(language);

    SceneObject& sheet = Scenes::Current().Active().Create("Sheet");
    sheet.Add<RectTransform>();
    sheet.Add<Canvas>().MatchHeight = screen.Width * 16 > screen.Height * 9 ? 1.f : 0.f;
    sheet.Add<InputReceiver>();
    sheet.Add<ViewModelComponent>().SetViewModel(ReadValues(path, values));
    Instantiate(assets.Load<SceneObject>(path), {.Parent = &sheet});
    for (int i = 0; i < 5; i++)
        application.Step(0.1);
    return CaptureFrame();
}

void DrawViewPages(const std::filesystem::path& folder)
{
    for (const auto& file : std::filesystem::directory_iterator(Pages / "Gallery"))
    {
        if (file.path().extension() != ".json") continue;
        const std::string name = file.path().stem().string();
        for (const Screen& screen : {Phone, Tall, Wide})
            DrawView("Gallery/" + name, screen).Save(folder / (name + ", " + screen.Name + ".png"));
        std::printf("%s\n", name.c_str());
    }
}

} // namespace Gallery
