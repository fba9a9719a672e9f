/*
 * Measures the cost of reading and writing a save and of checking a large folder of assets. The
 * first three benchmarks share the data from MakeProgress: one only parses its text, one reads it
 * into records and one writes it, so parsing and reading can be compared on equal input. The last
 * one writes its files to a temporary folder first and measures the check of them all. Preparation
 * stays outside the timed loops.
 */
#include "engine/core/Files.h"
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/Json.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Folders.h"

#include <benchmark/benchmark.h>
#include <boost/json/monotonic_resource.hpp>
#include <boost/json/parse.hpp>
#include <fmt/format.h>

using namespace Engine;

namespace
{

struct Upgrade
{
    int Step = 0, Cost = 100;
    float Damage = 1;
    bool IsOwned = false;
    BOOST_DESCRIBE_CLASS(Upgrade, (), (Step, Cost, Damage, IsOwned), (), ())
};

struct Vehicle
{
    std::string Id, Name;
    std::int64_t LastUsed = 0;
    std::optional<int> Slot;
    std::vector<Upgrade> Upgrades;
    OrderedMap<int, std::string> Loadout;
    BOOST_DESCRIBE_CLASS(Vehicle, (), (Id, Name, LastUsed, Slot, Upgrades, Loadout), (), ())
};

struct Progress
{
    int Level = 1;
    std::vector<Vehicle> Vehicles;
    BOOST_DESCRIBE_CLASS(Progress, (), (Level, Vehicles), (), ())
};

/// About 100 KB as a save.
Progress MakeProgress()
{
    Progress progress{.Level = 12};
    for (int i = 0; i < 150; i++)
    {
        Vehicle& vehicle = progress.Vehicles.emplace_back();
        vehicle.Id = fmt::format("vehicle_{}", i);
        vehicle.Name = fmt::format("The Vehicle of the Number {}", i);
        // These numbers are far above 2^53, about 9.0e15, so a detour through double would lose
        // their last digits.
        vehicle.LastUsed = 638'000'000'000'000'000 + i;
        // Gives 0 to 3, so the optional is always set and 0 appears as a value of its own.
        vehicle.Slot = i % 4;
        // Runs from Step 1 with Cost 0 and Damage 0 to Step 10 with Cost 1350 and Damage about
        // 9.9.
        for (int step = 0; step < 10; step++)
            vehicle.Upgrades.push_back(
                {.Step = step + 1, .Cost = 150 * step, .Damage = 1.1f * static_cast<float>(step)});
        for (int slot = 0; slot < 4; slot++)
            vehicle.Loadout[slot] = fmt::format("projectile_{}", slot + i);
    }
    return progress;
}

void ParseWithoutReading(benchmark::State& state)
{
    const std::string text = WriteJson(MakeProgress(), Json::Save);
    for (auto _ : state)
    {
        // Frees everything at once at the end of the round. It must outlive the parsed value,
        // which here ends with the statement below.
        boost::json::monotonic_resource memory;
        benchmark::DoNotOptimize(boost::json::parse(text, &memory));
    }
    // Lets the library report bytes per second: the size of the text times the number of rounds.
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(text.size()));
}

BENCHMARK(ParseWithoutReading);

void ReadIntoRecords(benchmark::State& state)
{
    // The same text as in ParseWithoutReading, so the difference in time is roughly the price of
    // filling records.
    const std::string text = WriteJson(MakeProgress(), Json::Save);
    for (auto _ : state)
        benchmark::DoNotOptimize(ReadJson<Progress>(text, Json::Save));
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(text.size()));
}

BENCHMARK(ReadIntoRecords);

void WriteSave(benchmark::State& state)
{
    const Progress progress = MakeProgress();
    // Kept from the last round; the input doesn't change, so the size is the same in each.
    std::size_t size = 0;
    for (auto _ : state)
        size = WriteJson(progress, Json::Save).size();
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(size));
    state.counters["bytes"] = static_cast<double>(size);
}

BENCHMARK(WriteSave);

struct Shop : Asset
{
    std::vector<Vehicle> Offers;
    std::shared_ptr<Shop> Next;
    BOOST_DESCRIBE_CLASS(Shop, (Asset), (Offers, Next), (), ())
};

void CheckThousandFiles(benchmark::State& state)
{
    const TemporaryFolder folder;
    for (int i = 0; i < 1000; i++)
    {
        // The shops form a ring: Shop0 names Shop1 and Shop999 names Shop0, so loading must cope
        // with circles. The text has a comment and trailing commas, which plain JSON forbids and
        // the reader of assets must accept.
        std::string text = fmt::format("{{ \"$type\": \"Shop\", // a shop\n  \"Next\": \"Shops/Shop{}\",\n"
                                       "  \"Offers\": [\n",
                                       (i + 1) % 1000);
        for (int offer = 0; offer < 10; offer++)
            text += fmt::format("    {{ \"Id\": \"offer{}\", \"Name\": \"Best Offer\", \"Slot\": {},\n"
                                "      \"Upgrades\": [{{ \"Step\": 1, \"Damage\": 2.5 }}, {{ \"Step\": 2 }}] }},\n",
                                offer, offer);
        WriteFile(folder.Path() / fmt::format("Shops/Shop{}.json", i), text + "  ] }\n");
    }
    TypeRegistry types;
    RegisterDataTypes(types);
    types.Add<Shop>();
    for (auto _ : state)
    {
        // Built anew in each round, so that no round profits from assets loaded by the one before.
        Assets assets(types, {folder.Path()});
        assets.CheckAll();
    }
}

BENCHMARK(CheckThousandFiles)->Unit(benchmark::kMillisecond);

} // namespace
