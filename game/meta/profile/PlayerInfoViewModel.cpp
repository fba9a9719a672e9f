/*
 * Mirrors level, experience and trophies into bindable values and turns a gain of experience into
 * bar segments. While prepared holds a cancellation source, Refresh does nothing, so the bar keeps
 * its starting point. PrepareExperienceAnimation sets that point, PlayExperienceAnimationAsync
 * sends the segments to the view, and CancelExperienceAnimation frees the display and shows the
 * present state. Playing without preparing returns at once.
 */
#include "game/meta/profile/PlayerInfoViewModel.h"

#include "engine/async/Combine.h"

#include <cmath>
#include <fmt/format.h>

namespace KV
{

PlayerInfoViewModel::PlayerInfoViewModel(PlayerProgressionDataManager& progression,
                                         MetaProgressionConfigProvider& settings, PlayerProfileDataManager& profile,
                                         All<ITrophies> trophies)
    : Name(profile.Name()), AvatarSprite(Map(profile.Avatar(), SpriteOf)), progression(progression), settings(settings),
      trophies(std::move(trophies))
{}

void PlayerInfoViewModel::OnEnabled()
{
    WhileEnabled(progression.Changed.Subscribe([this] { Refresh(); }));
    for (ITrophies& duels : trophies)
    {
        WhileEnabled(duels.Changed.Subscribe([this, &duels] { Trophies.Set(duels.Trophies()); }));
        Trophies.Set(duels.Trophies());
    }
    Refresh();
}

void PlayerInfoViewModel::Refresh()
{
    if (!prepared) ShowTarget(progression.ExperienceToNextLevel());
}

void PlayerInfoViewModel::ShowTarget(int required)
{
    const std::int64_t experience = progression.Experience();
    const bool isAtMaxLevel = progression.IsAtMaxLevel();
    // The bar is full at the last level and also when required is below 1, which avoids a division
    // by zero.
    SetExperience(progression.Level(), experience, required, isAtMaxLevel,
                  isAtMaxLevel || required < 1 ? 1 : static_cast<float>(experience) / static_cast<float>(required));
}

void PlayerInfoViewModel::SetExperience(int level, std::int64_t experience, int required, bool isAtMaxLevel,
                                        float progress)
{
    Level.Set(level);
    IsAtMaxLevel.Set(isAtMaxLevel);
    Experience.Set(isAtMaxLevel ? 0 : experience);
    ExperienceRequired.Set(isAtMaxLevel ? 0 : required);
    ExperienceText.Set(isAtMaxLevel ? "MAX" : fmt::format("{}/{}", experience, required));
    Progress.Set(progress);
}

void PlayerInfoViewModel::PrepareExperienceAnimation(int fromLevel, std::int64_t fromExperience)
{
    // Must come before emplace, because it empties prepared; its Refresh is overwritten by
    // SetExperience below.
    CancelExperienceAnimation();
    prepared.emplace();
    const int required = settings.Player().ExperiencePerLevel;
    const bool isAtMaxLevel = fromLevel >= settings.Player().MaxLevel;
    SetExperience(fromLevel, fromExperience, required, isAtMaxLevel,
                  isAtMaxLevel ? 1 : static_cast<float>(fromExperience) / static_cast<float>(required));
}

Task<> PlayerInfoViewModel::PlayExperienceAnimationAsync(Token cancellation)
{
    // A second call during playback returns without disturbing the first.
    if (!prepared || isPlaying) co_return;
    // Identifies this run. If a new Prepare replaces the source meanwhile, the tokens differ and
    // the end of the old run doesn't cancel the new one.
    const Token own = prepared->GetToken();
    const CancellationSource playback = CancellationSource::Linked({own, cancellation});
    if (playback.IsCancelled()) co_return;
    isPlaying = true;
    // The segments are built now, so what was gained since Prepare is included.
    const auto request = std::make_shared<ProgressFillAnimationRequest>(CreateSegments(), playback.GetToken());
    PlayExperience.Raise(request);
    co_await Finally(Task<>(request->Completion()), [this, own] {
        if (prepared && prepared->GetToken() == own) CancelExperienceAnimation();
    });
}

/// A whole bar for each level on the way, then the rest.
std::vector<ProgressFillAnimationSegment> PlayerInfoViewModel::CreateSegments()
{
    // The level size is read from the display, where Prepare put it; it is 0 if the start was
    // already the last level.
    const int required = ExperienceRequired.Value(), target = progression.Level();
    const std::int64_t experience = progression.Experience();
    const auto showTarget = [this, required] { ShowTarget(required); };
    const int first = Level.Value();
    std::int64_t from = Experience.Value();
    // Nothing to fill: one segment of no length jumps straight to the present state.
    if (required < 1 || target < first || (target == first && from >= experience))
        return {{.FillPortion = 0, .Update = [showTarget](float) { showTarget(); }}};

    // From 30 to 100 of 100 the portion is 0.7; at progress 0.5 the text shows 65 and the bar
    // stands at 0.65.
    const auto fill = [this, required](int level, std::int64_t start, std::int64_t end) {
        return ProgressFillAnimationSegment{
            .FillPortion = static_cast<float>(end - start) / static_cast<float>(required),
            .Update = [=, this](float progress) {
                const double now = static_cast<double>(start) + std::clamp(static_cast<double>(progress), 0.0, 1.0) *
                                                                    static_cast<double>(end - start);
                SetExperience(level, static_cast<std::int64_t>(std::floor(now)), required, false,
                              static_cast<float>(now / required));
            }};
    };
    std::vector<ProgressFillAnimationSegment> segments;
    // From level 2 with 30 of 100 to level 4 with 20, the portions are 0.7, 1 and 0.2.
    for (int level = first; level < target; level++, from = 0)
    {
        ProgressFillAnimationSegment& segment = segments.emplace_back(fill(level, from, required));
        segment.HoldFull = true;
        // The last level has no bar of its own to fill, so the full one gives way to the final
        // display.
        if (level + 1 == target && progression.IsAtMaxLevel())
        {
            segment.AfterHold = showTarget;
            return segments;
        }
        segment.AfterHold = [this, level, required] { SetExperience(level + 1, 0, required, false, 0); };
    }
    segments.push_back(fill(target, from, experience));
    // Reads the progression when it runs, so a gain during playback shows up too.
    segments.back().AfterHold = showTarget;
    return segments;
}

void PlayerInfoViewModel::CancelExperienceAnimation()
{
    isPlaying = false;
    // Emptied before Cancel, so that code reacting to the cancellation finds nothing prepared, and
    // Refresh below isn't held back.
    if (std::optional<CancellationSource> ended = std::exchange(prepared, std::nullopt)) ended->Cancel();
    Refresh();
}

} // namespace KV
