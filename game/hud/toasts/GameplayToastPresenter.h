#pragma once

#include "engine/async/Tween.h"
#include "engine/core/Command.h"
#include "engine/inject/Roles.h"
#include "engine/ui/binding/Binder.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/hud/toasts/GameplayToastQueue.h"

#include <optional>

namespace KV
{

/// The one banner of the battle.
class GameplayToastViewModel : public ViewModel
{
public:
    Observable<LocalizedString> Title;
    Observable<std::shared_ptr<Sprite>> Icon;
    Observable<bool> HasIcon{false};
    Observable<float> Visibility{0}; // 1: fully there
    ObservableEvent<> ShowStarted;

    void Apply(const GameplayToastDefinition& toast);
    void Clear();

private:
    BOOST_DESCRIBE_CLASS(GameplayToastViewModel, (ViewModel), (Title, Icon, HasIcon, Visibility, ShowStarted), (), ())
};

/// Shows what the player has earned, one toast after another, from Start to Finish.
class GameplayToastPresenter : public Living, public IDisposable
{
public:
    explicit GameplayToastPresenter(const GameplayToastsConfig& config) : config(config) {}

    const std::shared_ptr<GameplayToastViewModel>& Banner() const { return banner; }

    void Start();

    /// The banner is empty at once, and nothing comes any more.
    void Finish();

    void Submit(CombatActionId action, std::vector<GameplayToastCandidate> candidates);
    void CompleteAction(CombatActionId action);

    void Dispose() override { Finish(); }

private:
    Task<> Run(Token run);
    Task<> ShowQueued(Token run);
    Task<> Show(const GameplayToastDefinition& toast, Token run);
    Task<> FadeTo(float visibility, float seconds, Token run);

    const GameplayToastsConfig& config;
    const std::shared_ptr<GameplayToastViewModel> banner = std::make_shared<GameplayToastViewModel>();
    std::optional<GameplayToastQueue> queue; // from Start to Finish
    CancellationSource run;
    bool isShowing = false;
};

/// Lets the banner grow into its place as it appears.
class GameplayToastVisibilityBinder : public Binder
{
public:
    VariableSlot<float> visibility;

    void OnCreated() override;

    static void Mark(Marks<GameplayToastVisibilityBinder>& marks);

protected:
    void DeclareBindings() override;

private:
    void Apply(float value);

    Vec3 visibleScale{1};

    BOOST_DESCRIBE_CLASS(GameplayToastVisibilityBinder, (Binder), (visibility), (), ())
};

} // namespace KV
