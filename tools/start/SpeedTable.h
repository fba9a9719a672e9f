#pragma once

#include "engine/async/Waits.h"
#include "engine/core/ProfileScope.h"
#include "engine/host/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UIFrame.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/common/WireboxProvider.h"
#include "game/hud/LoadScreens.h"
#include "game/rehearsal/MemoryInUse.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <fmt/format.h>
#include <numeric>

namespace KV
{

/// Prints a line for each battle: how long the player waited for it from the moment when he lifted his finger, how
/// evenly its pictures came, and what the game has in memory after it. Below it stands what the longest frames did,
/// while it was loaded and while it was played. Begins before the game does.
class SpeedTable : public Living
{
public:
    SpeedTable()
        : logicEnd(Application::Current().On(FrameStep::Draw, [this] { logic = ProcessorTime() - frameEnd; })),
          frames(WatchFramesAsync())
    {
        std::puts("battle        next s start s  pictures/s  worst ms  processor ms  logic ms  worst of 100     MB");
    }

    /// Hears where the player is, as `CampaignWay` tells it.
    void Note(std::string_view stage)
    {
        const bool isResult = stage == "result";
        reached = stage;
        reachedAt = Now();
        if (stage == "turn" && !std::exchange(isFighting, true)) Begin();
        if (isResult && std::exchange(isFighting, false)) Print();
    }

private:
    /// One of many, in milliseconds.
    struct Frame
    {
        double Length = 0, Work = 0; // the latter on the main thread
        std::string Moment;
        std::vector<ProfileTimes> Parts;

        void Print(const char* when)
        {
            const auto timeOf = [](const ProfileTimes& part) {
                return -1e3 * part.Average * static_cast<double>(part.Count);
            };
            std::ranges::sort(Parts, {}, timeOf);
            std::string text = fmt::format("    {} {:.0f} ms {}, {:.0f} of them work:", when, Length, Moment, Work);
            for (const ProfileTimes& part : Parts)
                if (const double time = -timeOf(part); time >= 1) text += fmt::format(" {} {:.0f},", part.Name, time);
            text.back() = '\n';
            std::fputs(text.c_str(), stdout);
            *this = {};
        }
    };

    /// In milliseconds. Of the main thread, or of all: what others do on this machine doesn't count.
    static double ProcessorTime(clockid_t clock = CLOCK_THREAD_CPUTIME_ID)
    {
        timespec time{};
        clock_gettime(clock, &time);
        return 1e3 * static_cast<double>(time.tv_sec) + 1e-6 * static_cast<double>(time.tv_nsec);
    }

    static double Now()
    {
        return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    }

    Task<> WatchFramesAsync()
    {
        while (true)
        {
            co_await NextFrame({}, Phase::EndOfFrame);
            const double begin = std::exchange(frameEnd, ProcessorTime());
            const double now = Now();
            const double length = 1e3 * (now - std::exchange(last, now));
            const auto* frame = WireboxProvider::Resolve<UIFrame>();
            const auto* screen = frame ? frame->Find<LevelLoadScreen>() : nullptr;
            const bool isLoading = screen && screen->IsVisible();
            if (!Input::Current().Screen().Touches().empty()) lifted = now;
            if (!std::exchange(wasLoading, isLoading)) asked = lifted;
            if (const auto* menu = frame ? frame->Find<StartGameplayScreen>() : nullptr; menu && menu->IsVisible())
                chosen = lifted; // "Battle", or the same in a warning above it
            if (isLoading) next = now - asked;
            Frame& longest = isFighting ? longestPlayed : longestLoaded;
            if (length > longest.Length)
                longest = {length, frameEnd - begin, fmt::format("{:.1f} s after \"{}\"", now - reachedAt, reached),
                           ReadProfile()};
            ClearProfile();
            if (!isFighting) continue;
            lengths.push_back(length);
            logics.push_back(logic);
        }
    }

    void Begin()
    {
        start = Now() - chosen;
        processorStart = ProcessorTime(CLOCK_PROCESS_CPUTIME_ID);
        lengths.clear();
        logics.clear();
    }

    void Print()
    {
        const double seconds = std::accumulate(lengths.begin(), lengths.end(), 0.0) / 1e3;
        const double processor = ProcessorTime(CLOCK_PROCESS_CPUTIME_ID) - processorStart;
        std::ranges::sort(logics);
        std::printf("%-12s %7.2f %7.2f %11.1f %9.0f %13.1f %9.2f %13.1f %6.0f\n",
                    Scenes::Current().Active().Name().c_str(), next, start,
                    static_cast<double>(lengths.size()) / seconds, std::ranges::max(lengths),
                    processor / static_cast<double>(lengths.size()), logics[logics.size() / 2],
                    logics[logics.size() * 99 / 100], MemoryInUse());
        longestLoaded.Print("loading");
        longestPlayed.Print("playing");
        std::fflush(stdout);
    }

    Subscription logicEnd;
    std::vector<double> lengths, logics; // in milliseconds
    double lifted = Now(), chosen = lifted, asked = 0, start = 0, next = 0, last = Now(), frameEnd = ProcessorTime(),
           logic = 0, processorStart = 0;
    std::string reached = "begin"; // the last stage
    double reachedAt = Now();
    Frame longestLoaded, longestPlayed;
    bool isFighting = false, wasLoading = false;
    Task<> frames;
};

} // namespace KV
