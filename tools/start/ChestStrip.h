#pragma once

#include "engine/core/Clock.h"
#include "engine/ui/UIFrame.h"
#include "game/common/WireboxProvider.h"
#include "game/meta/chests/DailyChestScreen.h"
#include "game/meta/chests/DailyChestsBubble.h"
#include "tools/start/TakePicture.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

/// Makes one sheet of pictures for each chest, from its check mark to the coins in their counter: one soon after
/// whatever happens, and more while nothing does.
class ChestStrip
{
public:
    explicit ChestStrip(std::filesystem::path folder) : folder(std::move(folder)) {}

    ~ChestStrip() { Save(); }

    /// Looks at a complete frame.
    void Look()
    {
        const double now = Clock::Current().UnscaledNow();
        const int reached = Step();
        if (reached != step)
        {
            if (reached < step && step >= Opened) Save();
            step = reached;
            next = now + 0.06;
        }
        if (step == Nothing || now < next) return;
        pictures.push_back(TakePicture());
        next = now + 0.4;
    }

private:
    static constexpr int Nothing = -1, Ticked = 0, Opened = 1;

    /// How far the chest is that the player sees.
    static int Step()
    {
        const auto* frame = WireboxProvider::Resolve<UIFrame>();
        if (!frame) return Nothing;
        if (const auto* screen = dynamic_cast<const DailyChestScreen*>(frame->Current());
            screen && screen->GetViewModel())
        {
            const DailyChestScreenViewModel& chest = *screen->GetViewModel();
            const auto cards =
                std::ranges::count_if(chest.Cards, [](const auto& card) { return card->IsRevealed.Value(); });
            return Opened + chest.HasChestStruck.Value() + chest.HasChestBurst.Value() + static_cast<int>(cards) +
                   chest.AreCardsOut.Value();
        }
        return WireboxProvider::Resolve<DailyChestsBubbleViewModel>()->WaitForChecksAsync().IsDone() ? Nothing : Ticked;
    }

    void Save()
    {
        if (pictures.empty()) return;
        // The first one belongs at the top left.
        constexpr std::size_t columns = 7;
        pictures.resize((pictures.size() + columns - 1) / columns * columns,
                        Picture(pictures[0].Width(), pictures[0].Height()));
        std::vector<Picture> rows;
        for (std::size_t end = pictures.size(); end > 0; end -= columns)
            rows.insert(rows.end(), pictures.begin() + static_cast<std::ptrdiff_t>(end - columns),
                        pictures.begin() + static_cast<std::ptrdiff_t>(end));
        Arrange(rows, columns).Save(folder / fmt::format("chest-{}.png", ++count));
        pictures.clear();
    }

    std::filesystem::path folder;
    std::vector<Picture> pictures; // of the chest that opens now
    int step = Nothing, count = 0;
    double next = 0;
};

} // namespace KV
