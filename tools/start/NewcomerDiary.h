#pragma once

#include "engine/core/Clock.h"
#include "game/combat/entities/EntityHealth.h"
#include "game/common/WireboxProvider.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/tutorials/TutorialController.h"
#include "game/tutorials/controls/ControlsRegistry.h"
#include "game/tutorials/lessons/AimTutorial.h"

#include <algorithm>
#include <cstdio>
#include <fmt/format.h>

namespace KV
{

/// Tells how a newcomer learns: a line for each lesson that he has completed, with all that he touched in it.
class NewcomerDiary
{
public:
    /// Hears where he is, as CampaignWay tells it.
    void Note(std::string_view stage)
    {
        const auto* hint = WireboxProvider::Resolve<UIFrame>()->Find<AimTutorialScreen>();
        const bool isShownStroke = stage == "turn" && hint && hint->IsVisible();
        if (healthBefore > 0 && stage != "shot") // all that it did has happened
        {
            const bool isHit = HealthOfOpponents() < std::exchange(healthBefore, 0);
            touches += isHit ? ": hit" : isShownStroke ? ": refused" : ": missed";
        }
        Finish();
        const std::string& present = WireboxProvider::Resolve<TutorialController>()->ActiveTutorialId();
        if (ControlsRegistry::Current().Find(stage)) Write(present, stage);
        if (!isShownStroke) return;
        constexpr float canvasHeight = 1920;
        const Vec2 stroke = hint->GetViewModel()->Stroke.Value() * canvasHeight;
        Write(present, fmt::format("stroke of {:.0f} up, {:.0f} aside", stroke.y, stroke.x));
        healthBefore = HealthOfOpponents();
    }

    /// Whether there is nothing left to learn.
    bool IsOver()
    {
        Finish();
        return std::ranges::all_of(WireboxProvider::Resolve<TutorialsConfig>()->Tutorials,
                                   [](const TutorialData& each) { return IsCompleted(each.Id); });
    }

private:
    static bool IsCompleted(std::string_view lesson)
    {
        return WireboxProvider::Resolve<TutorialController>()->IsTutorialCompleted(lesson);
    }

    static int HealthOfOpponents()
    {
        int health = 0;
        for (const auto& opponent : CampaignWay::Roster().Opponents())
            if (opponent) health += opponent->Resolve<EntityHealth>().CurrentHealth().Value();
        return health;
    }

    void Write(const std::string& present, std::string_view touch)
    {
        if (std::exchange(lesson, present) != present)
        {
            start = Clock::Current().UnscaledNow();
            touches.clear();
        }
        touches += fmt::format("{}{}", touches.empty() ? "" : ", ", touch);
    }

    void Finish()
    {
        if (lesson.empty() || !IsCompleted(lesson)) return;
        const int seconds = static_cast<int>(start);
        std::printf("%2d:%02d  %-24s%s\n", seconds / 60, seconds % 60, lesson.c_str(), touches.c_str());
        lesson.clear();
    }

    std::string lesson, touches; // the present one
    double start = 0;
    int healthBefore = 0; // of all opponents, while a shot that he has copied is on its way
};

} // namespace KV
