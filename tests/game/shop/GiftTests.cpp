/*
 * Claims a free gift whenever one is offered, while the time zone of the process jumps about, and
 * checks that the number of gifts fits the days that passed. Time isn't awaited but handed to the
 * data manager.
 */
#include "engine/core/Random.h"
#include "game/shop/gifts/FreeHardOfferDataManager.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// Lives anywhere, and moves whenever that may bring him something.
class Traveller
{
public:
    explicit Traveller(std::uint64_t seed) : random(seed) {}

    // The variable belongs to the whole process, so later tests would otherwise run in his last
    // zone.
    ~Traveller() { unsetenv("TZ"); }

    int CollectGifts(UtcTime from, std::chrono::hours during)
    {
        int gifts = 0;
        for (UtcTime now = from; now < from + during; now += std::chrono::minutes(random.Range(1, 120)))
        {
            if (random.Value() < 0.3f) setenv("TZ", Zones[random.Range(0, Zones.size())], 1);
            // The period is refreshed first, since the claims that remain depend on it.
            data.RefreshPeriod(now);
            if (data.FreeClaimsRemaining() == 0) continue;
            data.RecordClaim(false);
            gifts++;
        }
        return gifts;
    }

private:
    // The extremes are 25 hours apart, so one move can change the local date.
    static constexpr std::array Zones{"UTC",           "Pacific/Kiritimati", "Pacific/Pago_Pago",
                                      "Europe/Berlin", "America/New_York",   "Asia/Kolkata"};

    Random random;
    FreeHardOfferConfig config;
    FreeHardOfferDataManager data{config};
};

TEST(Gifts, AreNeverMoreThanThereAreDays)
{
    // Sixty days from here include the end of summer time in Berlin and New York.
    const UtcTime autumn = *ParseUtc("2026-10-20T00:00:00Z");
    for (int seed = 1; seed <= 20; seed++)
    {
        const int gifts = Traveller(seed).CollectGifts(autumn, std::chrono::hours(24 * 60));
        // 1440 hours / 23 gives 62, and with 2 to spare at most 64 gifts.
        EXPECT_LE(gifts, 24 * 60 / 23 + 2) << seed;
        EXPECT_GE(gifts, 28) << seed; // he isn't punished for more than a day either
    }
}

} // namespace
