/*
 * Fills the list of eases once, at construction, and shows the selected language while enabled.
 * SwitchLanguage only asks for the next locale; the text follows through LocaleChanged.
 */
#include "game/demo/DemoViewModel.h"

#include "game/core/localization/LocalizationManager.h"

namespace KV
{

EaseViewModel::EaseViewModel(Engine::Ease ease) : Ease(ease), Name(EnumName(ease)) {}

DemoViewModel::DemoViewModel(LocalizationManager& localization) : localization(localization)
{
    // The three of a family stand side by side, and those without one come last.
    for (int ease = static_cast<int>(Ease::InSine); ease < static_cast<int>(Ease::Custom); ease++)
        Eases.Add(std::make_shared<EaseViewModel>(static_cast<Ease>(ease)));
    // The loop above ends before Custom, so it has to be added here.
    for (const Ease ease : {Ease::Linear, Ease::Custom})
        Eases.Add(std::make_shared<EaseViewModel>(ease));
}

void DemoViewModel::OnEnabled()
{
    // Shown once by hand, for the locale may have changed while this was disabled.
    ShowLanguage();
    WhileEnabled(localization.LocaleChanged().Subscribe([this] { ShowLanguage(); }));
    WhileEnabled(SwitchLanguage.Subscribe([this] { localization.TakeNextLocale(); }));
}

void DemoViewModel::ShowLanguage()
{
    Language.Set(localization.SelectedLocale().Name);
}

} // namespace KV
