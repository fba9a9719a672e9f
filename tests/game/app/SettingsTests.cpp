/*
 * Works the settings in a loaded game, by commands of the view model or by touches on the screen,
 * and checks what changes in the mixer, the picture, the language, the vibration and the save.
 * OpenedSettings starts the game and opens the screen from a child scope, in which a store under
 * the test's control takes the place of the game's own. Time passes only when a test plays it, so
 * each wait is a stated number of seconds. Two tests stand apart: one feeds saved values straight
 * into the settings data, the other follows the popup about the missing connection.
 */
#include "engine/async/CompletionSource.h"
#include "engine/audio/Haptics.h"
#include "engine/audio/SoundRecording.h"
#include "engine/data/Assets.h"
#include "engine/render/PipelineSettings.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/text/Text.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/purchases/IIapPurchaseService.h"
#include "game/hud/connection/NoInternetPopup.h"
#include "game/hud/connection/OpenNoInternetPopupCommand.h"
#include "game/hud/settings/SettingsCommands.h"
#include "tests/game/app/PlayedGame.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// Restores when the test says so.
class SlowStore : public IIapPurchaseService
{
public:
    // One entry for each call of RestoreAsync, in the order of the calls. The size tells how often
    // the store was asked, and the index chooses which call gets its answer.
    std::vector<CompletionSource<IapRestoreResult>> Restores;

    bool IsBusy() const override { return false; }

    IapProductInfo GetProduct(const std::shared_ptr<IapProductConfig>&) const override { return {}; }

    Task<IapPurchaseResult> PurchaseAsync(std::shared_ptr<IapProductConfig>, std::string, Token) override { return {}; }

    // The task stays open until the test sets a result on the new entry.
    Task<IapRestoreResult> RestoreAsync(Token) override { return Restores.emplace_back().GetTask(); }
};

struct OpenedSettings
{
    OpenedSettings()
    {
        Game.BeginAndLoad();
        Begin();
    }

    // Needed again after each restart: Shop must point into the scope of the new game, and the
    // screen has to be opened anew.
    void Begin()
    {
        // The factory is registered in the child as well, so that the commands it creates find the
        // SlowStore there.
        Shop = &Game.Get<Scope>().CreateChild([](Builder& builder) {
            builder.Add<SlowStore>().As<IIapPurchaseService>();
            builder.Add<CommandsFactory>(Lifetime::Scoped);
        });
        Open();
    }

    // Waits for the command, so a test can use the screen at once. It keeps the scope and its
    // store, unlike Begin, which makes new ones.
    void Open() { Game.application.Finish(Shop->Get<CommandsFactory>().Create<OpenSettingsCommand>()->ExecuteAsync()); }

    SettingsScreen& Screen() { return *Frame().Find<SettingsScreen>(); }

    std::shared_ptr<SettingsScreenViewModel> Model() { return Screen().GetViewModel(); }

    UIFrame& Frame() { return Game.Get<UIFrame>(); }

    /// Closes the settings, and waits until they are gone.
    void Close()
    {
        Model()->Close.Execute();
        Game.Play(0.5);
        EXPECT_FALSE(Screen().IsVisible());
    }

    PlayedGame Game;
    Scope* Shop = nullptr;
};

/// As a finger does it.
void Tap(PlayedGame& game, UIView& view, std::string_view path)
{
    // The path starts at the view and must lead to an existing element, as the result is used
    // unchecked. Its centre is turned into screen coordinates, so the touch takes the same way as
    // a real one and can be caught by whatever lies on top.
    const RectTransform& element = *view.GetTransform().Find(path)->As<RectTransform>();
    const Vec2 place = element.ToScreen(element.GetRect().Center());
    // Both events go to the same place, with time for frames between them. A tap costs 0.2 seconds
    // of play in all.
    for (const TouchEvent::Kind what : {TouchEvent::Kind::Down, TouchEvent::Kind::Up})
    {
        game.application.Send(TouchEvent{.What = what, .X = place.x, .Y = place.y});
        game.Play(0.1);
    }
}

// Takes the first text among the children, so it gives the title only while no other text comes
// before it.
std::string TitleOf(UIView& view)
{
    return view.Object().GetInChildren<Text>()->Content.ToText();
}

TEST(SettingsScreen, ChangesTheGameAtOnceAndForGood)
{
    // The block below lets go of the model and the mixer before the restart, so that nothing of
    // the first game is used after it.
    OpenedSettings opened;
    {
        const auto model = opened.Model();
        const AudioMixer& mixer = *Assets::Current().Load<AudioMixer>("Configs/AudioMixer");
        EXPECT_FALSE(model->Version.Value().empty());
        EXPECT_EQ(TitleOf(opened.Screen()), "Settings");

        model->SwitchMusic.Execute();
        EXPECT_LT(mixer.Music.Decibels, AudioMixer::Silence);
        // Noted while the sounds are still on: switching them off and on has to bring back exactly
        // this volume.
        const float level = mixer.Sounds.Decibels;
        model->SwitchSounds.Execute();
        EXPECT_LT(mixer.Sounds.Decibels, AudioMixer::Silence);
        model->SwitchSounds.Execute();
        EXPECT_EQ(mixer.Sounds.Decibels, level);
        model->SwitchLanguage.Execute();
        EXPECT_EQ(model->Language.Value(), "Deutsch");
        EXPECT_EQ(TitleOf(opened.Screen()), "Einstellungen");
        // Three steps make a full circle, so the fourth press is back at the first result: 0.7,
        // 0.4, 1, 0.7. The names are German because the language was changed just before.
        for (const auto& [quality, scale] :
             {std::pair("Ausgewogen", 0.7f), {"Schnell", 0.4f}, {"Scharf", 1.f}, {"Ausgewogen", 0.7f}})
        {
            model->SwitchQuality.Execute();
            EXPECT_EQ(model->Quality.Value().ToText(), quality);
            EXPECT_FLOAT_EQ(PipelineSettings::Current().RenderScale, scale);
        }
        opened.Close();
    }
    // From here on the values can only come from the save. Music was switched once and stays off,
    // sounds were switched twice and are on again.
    opened.Game.KillAndRestart();
    opened.Begin();
    const auto model = opened.Model();
    EXPECT_FALSE(model->IsMusicEnabled.Value());
    EXPECT_TRUE(model->IsSoundsEnabled.Value());
    EXPECT_EQ(model->Language.Value(), "Deutsch");
    // Compares the entry and not the shown text, so the check doesn't depend on the language.
    EXPECT_EQ(model->Quality.Value().Entry, "QualityMedium");
}

TEST(SettingsScreen, IsTouchedAndHeard)
{
    OpenedSettings opened;
    const auto model = opened.Model();
    Tap(opened.Game, opened.Screen(), "Body/Values/Music/Switch");
    EXPECT_FALSE(model->IsMusicEnabled.Value());
    // The music is off, and a second lets the sound of the first tap fade, so that what is
    // recorded next belongs to the second tap.
    opened.Game.Play(1);
    {
        const SoundRecording recording;
        Tap(opened.Game, opened.Screen(), "Body/Values/Language/Choice");
        EXPECT_GT(std::ranges::max(recording.Samples()), 0.01f);
    }
    EXPECT_EQ(model->Language.Value(), "Deutsch");

    std::string links;
    // Declared after the string it writes to, so the subscription ends first.
    const Subscription browser =
        opened.Game.application.Device().LinkOpened.Subscribe([&](const std::string& link) { links += link + " "; });
    Tap(opened.Game, opened.Screen(), "Body/Support");
    Tap(opened.Game, opened.Screen(), "Body/Privacy");
    // A space follows each address, so one comparison covers both links, their order and their
    // number.
    EXPECT_EQ(links, "https://moravel.example/support https://moravel.example/privacy ");
    Tap(opened.Game, opened.Screen(), "Body/Version");
    EXPECT_TRUE(opened.Game.log.Contains("Developer mode activated"));
    Tap(opened.Game, opened.Screen(), "Close");
    opened.Game.Play(0.5);
    EXPECT_FALSE(opened.Screen().IsVisible());
}

TEST(SettingsScreen, LetsVibrationBeFeltWhenItIsSwitchedOn)
{
    OpenedSettings opened;
    const Haptics& device = Haptics::Current();
    // On and off again, which leaves the setting as it was. Where the device supports vibration,
    // only one of the two presses may be felt, hence the count of 1 below.
    const auto switchTwice = [&] {
        opened.Model()->SwitchHaptic.Execute();
        opened.Model()->SwitchHaptic.Execute();
    };
    EXPECT_FALSE(opened.Model()->IsHapticEnabled.Value());
    switchTwice();
    EXPECT_EQ(device.PlayCount(), 0) << "nothing vibrates here";
    EXPECT_FALSE(device.OutputEnabled);

    opened.Game.Get<SettingsData>().IsHapticSupported.Set(true);
    switchTwice();
    EXPECT_EQ(device.PlayCount(), 1);
    EXPECT_EQ(device.LastPreset(), HapticPreset::LightImpact);
    EXPECT_FALSE(device.OutputEnabled);
}

TEST(SettingsData, TakesTheOtherValuesOfADamagedSave)
{
    // Sounds aren't set here and have to come out as off, which shows that the switches are read
    // from the save even when the scale beside them is refused.
    SaveData saved{.Settings = {.IsMusicEnabled = true, .IsHapticEnabled = true, .IsValid = true}};
    // 0, -2, no number at all and 1e9 each end as 1, while 0.5 is kept.
    for (const auto& [stored, kept] :
         {std::pair(0.f, 1.f), {-2.f, 1.f}, {std::nanf(""), 1.f}, {0.5f, 0.5f}, {1e9f, 1.f}})
    {
        // New for each value, so that a refused one can't pass by leaving the result of the round
        // before.
        SettingsData data(*std::make_shared<SettingsConfig>());
        saved.Settings.RenderScale = stored;
        data.Load(saved);
        EXPECT_EQ(data.RenderScale.Value(), kept) << stored;
        EXPECT_TRUE(data.IsHapticEnabled.Value());
        EXPECT_FALSE(data.IsSoundsEnabled.Value());
    }
}

TEST(SettingsScreen, RestoresPurchasesOnceAtATime)
{
    OpenedSettings opened;
    auto& restores = opened.Shop->Get<SlowStore>().Restores;
    opened.Model()->RestorePurchases.Execute();
    // Pressed while the first request is open, so it must not reach the store.
    opened.Model()->RestorePurchases.Execute();
    EXPECT_EQ(restores.size(), 1u);
    opened.Close();
    // The answer comes after the screen has gone and must not bring it back.
    restores[0].TrySetResult(IapRestoreResult{.Result = RequirementResult::Succeeded});
    opened.Game.Play(0.5);
    EXPECT_FALSE(opened.Screen().IsVisible()) << "nobody waits for it any more";

    // The store is the same as before, so the next request becomes entry 1.
    opened.Open();
    opened.Model()->RestorePurchases.Execute();
    restores[1].TrySetResult(IapRestoreResult{.Result = RequirementResult::Succeeded});
    opened.Game.Play(0.5);
    auto* const confirmation = opened.Frame().Find<RestoreSuccessfulScreen>();
    ASSERT_TRUE(confirmation);
    EXPECT_EQ(opened.Frame().Current(), confirmation);
    confirmation->GetViewModel()->Close.Execute();
    opened.Game.Play(0.5);
    EXPECT_EQ(opened.Frame().Current(), &opened.Screen());
}

TEST(NoInternet, IsToldOnceAndGoesByItself)
{
    PlayedGame game;
    game.BeginAndLoad();
    const auto tell = [&] { return game.Get<CommandsFactory>().Create<OpenNoInternetPopupCommand>()->ExecuteAsync(); };
    // Kept, because the first task lasts as long as the popup, while a second call made meanwhile
    // is done at once.
    const Task<> told = tell();
    EXPECT_TRUE(tell().IsDone());
    game.Play(1.5);
    EXPECT_TRUE(game.Get<UIFrame>().Find<NoInternetPopup>()->IsVisible());
    EXPECT_FALSE(told.IsDone());
    // The popup is still there after 1.5 seconds and gone after 3.
    game.Play(1.5);
    EXPECT_TRUE(told.IsDone());
    EXPECT_FALSE(game.Get<UIFrame>().Find<NoInternetPopup>()->IsVisible());
}

} // namespace
