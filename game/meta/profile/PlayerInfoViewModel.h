#pragma once

#include "engine/async/Cancellation.h"
#include "engine/core/Command.h"
#include "engine/inject/All.h"
#include "engine/inject/Factory.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/hud/widgets/ProgressFillAnimation.h"
#include "game/meta/profile/ITrophies.h"
#include "game/meta/profile/PlayerProfileDataManager.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"

namespace KV
{

/// Who the player is and how far he has come, with a bar that can show a gain of experience as a movement:
///
///     info->PrepareExperienceAnimation(levelBefore, experienceBefore);
///     co_await info->PlayExperienceAnimationAsync(token);
class PlayerInfoViewModel : public ViewModel
{
public:
    using Factory = Engine::Factory<PlayerInfoViewModel>;

    PlayerInfoViewModel(PlayerProgressionDataManager& progression, MetaProgressionConfigProvider& settings,
                        PlayerProfileDataManager& profile, All<ITrophies> trophies);

    ReadOnly<std::string> Name;
    ReadOnly<std::shared_ptr<Sprite>> AvatarSprite;
    Observable<int> Level{0}, Trophies{0};
    Observable<std::int64_t> Experience{0}; // since that level
    Observable<int> ExperienceRequired{0};  // for a whole level; both are 0 at the last one
    Observable<bool> IsAtMaxLevel{false};
    Observable<float> Progress{0};
    Observable<std::string> ExperienceText{""};
    ObservableEvent<std::shared_ptr<ProgressFillAnimationRequest>> PlayExperience;

    /// The bar stands there, and what the player gains doesn't move it, until the animation has played.
    void PrepareExperienceAnimation(int fromLevel, std::int64_t fromExperience);

    /// From there to what the player has now. Without a bar that plays it, it is over at once.
    Task<> PlayExperienceAnimationAsync(Token cancellation);

    void CancelExperienceAnimation();

protected:
    void OnEnabled() override;

    void OnDisabled() override { CancelExperienceAnimation(); }

private:
    void Refresh();
    void SetExperience(int level, std::int64_t experience, int required, bool isAtMaxLevel, float progress);

    /// Shows what the player has now, measured by levels of that size.
    void ShowTarget(int required);
    std::vector<ProgressFillAnimationSegment> CreateSegments();

    PlayerProgressionDataManager& progression;
    MetaProgressionConfigProvider& settings;
    All<ITrophies> trophies; // none without duels
    std::optional<CancellationSource> prepared;
    bool isPlaying = false;

    BOOST_DESCRIBE_CLASS(PlayerInfoViewModel, (ViewModel),
                         (Name, AvatarSprite, Level, Trophies, Experience, ExperienceRequired, IsAtMaxLevel, Progress,
                          ExperienceText, PlayExperience),
                         (), ())
};

} // namespace KV
