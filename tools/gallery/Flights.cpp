/*
 * Renders the animation of granted rewards offscreen and saves it as one sheet of pictures.
 * DrawFlights builds a small game around it: the types and assets, a UI frame, and a child scope
 * with the inventory and the item views. It then shows two rewards, starts their animations
 * together and captures frames at even intervals.
 */
#include "tools/gallery/Flights.h"

#include "engine/async/Combine.h"
#include "engine/data/Assets.h"
#include "engine/data/Localization.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIFrame.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "game/app/GameTypes.h"
#include "game/hud/ResourceViewFactory.h"
#include "game/hud/items/CurrencyPanel.h"
#include "game/hud/items/InstallItems.h"
#include "game/hud/items/RewardContentViewModel.h"
#include "tools/gallery/ViewPages.h"

using namespace Engine;

namespace Gallery
{

namespace
{

// The description lets a view find `Rewards` by its name.
class RewardsViewModel : public ViewModel
{
public:
    ObservableCollection<KV::RewardContentViewModel> Rewards;
    BOOST_DESCRIBE_CLASS(RewardsViewModel, (ViewModel), (Rewards), (), ())
};

// The type must be registered along with the game's own before the assets are read with them.
struct Types : KV::GameTypes
{
    Types() { Add<RewardsViewModel>(); }
};

} // namespace

void DrawFlights(const std::filesystem::path& folder)
{
    const Types types;
    Application application({{"display", "offscreen"}, {"size", "360x640"}});
    Assets assets(types, ViewFolders());
    KV::AddGameDecoders(assets);
    const Localization localization(assets);

    SceneObject& sheet = Scenes::Current().Active().Create("Sheet");
    sheet.Add<RectTransform>();
    UIFrame& frame = sheet.Add<UIFrame>();
    Scope& services = application.Services().CreateChild([&](Builder& builder) {
        builder.Use(std::ref(frame));
        builder.Use(assets.Load<KV::InventoryConfig>("Configs/Inventory"));
        builder.Add<KV::InventoryStorage>();
        builder.Add<KV::ItemViewModelFactory>();
        builder.Add<KV::ResourceViewFactory>().With(std::string("UI")).As<KV::IViewFactory>();
        KV::InstallItems(builder);
    });
    Forget(services.Get<KV::CurrencyPanelStartup>().OnEntryPointLoading());

    const auto viewModel = std::make_shared<RewardsViewModel>();
    for (const auto& [item, amount] :
         {std::pair(KV::ItemType::SoftCurrency, 150), std::pair(KV::ItemType::HardCurrency, 5)})
        viewModel->Rewards.Add(services.Get<KV::RewardContentViewModelFactory>().Create(
            std::make_shared<KV::InventoryItemContent>(item, amount)));
    // Set before the template is created below the sheet, so that its bindings find a view model
    // above them.
    sheet.Add<ViewModelComponent>().SetViewModel(viewModel);
    Instantiate(assets.Load<SceneObject>("Flights/Rewards"), {.Parent = &sheet, .Services = &services});
    // Gives the new views a moment to settle before anything flies.
    application.Step(0.1);

    for (const auto& reward : viewModel->Rewards)
    {
        // Prepared before the inventory gets the amount, so that the animation is ready when the
        // quantity changes.
        reward->PrepareGrantingAnimation();
        const auto& content = dynamic_cast<const KV::InventoryItemContent&>(*reward->Content);
        services.Get<KV::InventoryStorage>().Add(content.Type, content.Amount, "gallery");
        Forget(reward->PlayGrantingAnimation({}));
    }
    std::vector<Picture> pictures;
    for (int moment = 0; moment < 10; moment++)
    {
        // Ten steps of 0.015 are 0.15 seconds between pictures, so the ten pictures cover 1.5
        // seconds, in rows of five. Small steps keep the motion smooth, and the first picture
        // already shows 0.15 seconds of flight.
        for (int i = 0; i < 10; i++)
            application.Step(0.015);
        pictures.push_back(CaptureFrame());
    }
    Arrange(pictures, 5).Save(folder / "Flights.png");
}

} // namespace Gallery
