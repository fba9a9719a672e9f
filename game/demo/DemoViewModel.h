#pragma once

#include "engine/ui/ViewModel.h"
#include "game/common/UsingEngine.h"

namespace KV
{

class LocalizationManager;

class EaseViewModel : public ViewModel
{
public:
    explicit EaseViewModel(Ease ease);

    Observable<Engine::Ease> Ease;
    Observable<std::string> Name; // as authors write it

private:
    BOOST_DESCRIBE_CLASS(EaseViewModel, (ViewModel), (Ease, Name), (), ())
};

/// What the demo scene shows that isn't authored there.
class DemoViewModel : public ViewModel
{
public:
    explicit DemoViewModel(LocalizationManager& localization);

    ObservableCollection<EaseViewModel> Eases; // all there are
    Observable<std::string> Language;          // as its speakers call it

    Command<> SwitchLanguage; // to the next one, and round again
    Command<> Close;

protected:
    void OnEnabled() override;

private:
    void ShowLanguage();

    LocalizationManager& localization;

    BOOST_DESCRIBE_CLASS(DemoViewModel, (ViewModel), (Eases, Language, SwitchLanguage, Close), (), ())
};

} // namespace KV
