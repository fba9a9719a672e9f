#pragma once

#include "engine/core/Ease.h"
#include "engine/data/LocalizedString.h"
#include "engine/ui/Sprite.h"
#include "game/common/UsingEngine.h"

#include <chrono>

namespace KV
{

/// The table of a league, and how the player's row travels in it. Times are seconds.
class PvpLeaderboardConfig : public Asset
{
public:
    using Asset::Asset;

    int GeneratedTableSize = 1000;     // the player included
    int LastLeagueTrophyRange = 400;   // above its threshold, since nothing lies above the last league
    int MovingParticipantsPercent = 8; // who gains or loses trophies from one table made on the device to the next
    LocalizedString TopPlayersFormat;  // "Top {0} %", of the player
    LocalizedString LeagueTopPercentFormat;
    int OnlineMinutes = 30; // since when somebody doesn't count as online any more
    std::vector<std::shared_ptr<Sprite>> Medals;

    // The player's row after a duel: it lifts, travels, and lands.
    float StartHold = 0.15f;
    float InitialScaleDuration = 0.25f;
    Ease InitialScaleEase = Ease::InBack;
    float PlayerScale = 1.05f, PlayerDownScale = 0.9f; // while it rises, and while it falls
    float MovementDuration = 0.5f;
    Ease MovementEase = Ease::InCubic;
    float FinalScaleDuration = 0.15f;
    Ease FinalScaleEase = Ease::InBack;
    float PlayerFlightOffsetY = 50;
    Ease FlightOffsetEase = Ease::InSine, FlightReturnEase = Ease::InSine;
    float LeagueExitDuration = 1; // to leave the table for another league
    Ease LeagueExitEase = Ease::InBack;
    float FinishHold = 0.35f;

    int MovementSoundRankThreshold = 3; // places between two ticks
    float MovementSoundInterval = 0.075f;
    float FocusDuration = 0.35f; // to scroll to the player's row
    Ease FocusEase = Ease::InSine;
    int MaxTrophyFlowItems = 20;

    std::chrono::minutes OnlineWindow() const { return std::chrono::minutes(OnlineMinutes); }

    float LandingEnd() const { return StartHold + InitialScaleDuration + MovementDuration + FinalScaleDuration; }

    float AnimationDuration() const { return LandingEnd() + FinishHold; }

    static void Mark(Marks<PvpLeaderboardConfig>& marks)
    {
        marks[&PvpLeaderboardConfig::GeneratedTableSize].AtLeast(1);
        marks[&PvpLeaderboardConfig::LastLeagueTrophyRange].AtLeast(1);
        marks[&PvpLeaderboardConfig::MovingParticipantsPercent].Range(0, 100);
        marks[&PvpLeaderboardConfig::OnlineMinutes].Range(1, 60);
    }

private:
    BOOST_DESCRIBE_CLASS(PvpLeaderboardConfig, (Asset),
                         (GeneratedTableSize, LastLeagueTrophyRange, MovingParticipantsPercent, TopPlayersFormat,
                          LeagueTopPercentFormat, OnlineMinutes, Medals, StartHold, InitialScaleDuration,
                          InitialScaleEase, PlayerScale, PlayerDownScale, MovementDuration, MovementEase,
                          FinalScaleDuration, FinalScaleEase, PlayerFlightOffsetY, FlightOffsetEase, FlightReturnEase,
                          LeagueExitDuration, LeagueExitEase, FinishHold, MovementSoundRankThreshold,
                          MovementSoundInterval, FocusDuration, FocusEase, MaxTrophyFlowItems),
                         (), ())
};

} // namespace KV
