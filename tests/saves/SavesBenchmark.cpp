/*
 * Measures four parts of saving one large record: writing it as JSON, a whole save through the
 * manager, the XOR pass, and reading the outer save object. Garage supplies the record. The first
 * benchmark writes it directly, Save sends it through Manager and a source over a temporary
 * folder, and the last two work on the text from FileText. Setup stands before each timed loop, so
 * it doesn't count.
 */
#include "engine/data/Json.h"
#include "engine/host/Application.h"
#include "saves/BasePersistenceManager.h"
#include "saves/JsonSaveHandler.h"
#include "saves/LocalSaveSource.h"

#include <benchmark/benchmark.h>

using namespace Engine;
using namespace Durabel;

namespace
{

struct Upgrade
{
    int Step = 0, Level = 0;
    float Damage = 0;
    BOOST_DESCRIBE_CLASS(Upgrade, (), (Step, Level, Damage), (), ())
};

struct Vehicle
{
    std::string Id, Name;
    std::int64_t LastUsed = 0;
    std::vector<Upgrade> Upgrades;
    OrderedMap<int, std::string> Loadout;
    BOOST_DESCRIBE_CLASS(Vehicle, (), (Id, Name, LastUsed, Upgrades, Loadout), (), ())
};

struct Progress
{
    std::vector<Vehicle> Vehicles;
    BOOST_DESCRIBE_CLASS(Progress, (), (Vehicles), (), ())
};

/// A late game: about 100 KB as text.
class Garage : public ISavable<Progress>
{
public:
    Garage()
    {
        for (int i = 1; i <= 150; i++)
        {
            Vehicle& vehicle = progress.Vehicles.emplace_back();
            vehicle.Id = "vehicle_" + std::to_string(i);
            vehicle.Name = "The Vehicle of the Number " + std::to_string(i);
            vehicle.LastUsed = 638'000'000'000'000'000 + i;
            for (int step = 1; step <= 12; step++)
                vehicle.Upgrades.push_back({.Step = step, .Level = 3, .Damage = 1.1f * static_cast<float>(step)});
            // Neighbours share texts: vehicle 1 in slot 1 and vehicle 2 in slot 0 both get
            // projectile_2.
            for (int slot = 0; slot < 4; slot++)
                vehicle.Loadout[slot] = "projectile_" + std::to_string(slot + i);
        }
    }

    // What was loaded is ignored, so the record stays as the constructor built it.
    void Load(const Progress&) override {}

    void Save(Progress& data) override { data = progress; }

    Progress progress;
};

class Manager : public BasePersistenceManager<Progress>
{
public:
    explicit Manager(ISaveSource& source) : BasePersistenceManager(source)
    {
        store.SerializerSettings.LeavesOut = Json::Leaves::Initial;
    }
};

void WriteRecordOnce(benchmark::State& state)
{
    const Garage garage;
    std::size_t size = 0;
    for (auto _ : state)
        size = WriteJson(garage.progress, Json::Save).size();
    state.counters["bytes"] = static_cast<double>(size);
}

BENCHMARK(WriteRecordOnce);

void Save(benchmark::State& state)
{
    // Destruction runs from the bottom up: the manager goes before the source it was given, and
    // the source before the file handler and the folder.
    const Application application;
    const TemporaryFolder folder;
    JsonSaveHandler files(folder.Path());
    BackgroundLocalSaveSource source(files, "save", "7%");
    Garage garage;
    Manager manager(source);
    manager.Register(garage);
    manager.Load();
    for (auto _ : state)
        manager.Save();
}

BENCHMARK(Save);

std::string FileText()
{
    // JSON within JSON: the record is a string value of the outer object, so its quotes are
    // escaped.
    return WriteJson(SaveObject{WriteJson(Garage().progress, Json::Save), "1.2.0", ""}, Json::Plain);
}

void Scramble(benchmark::State& state)
{
    const std::string text = FileText();
    const XorEncryption encryption("7%");
    for (auto _ : state)
        benchmark::DoNotOptimize(encryption.EncryptDecrypt(text));
}

BENCHMARK(Scramble);

void Parse(benchmark::State& state)
{
    const std::string text = FileText();
    // The record stays one string in the result; its 150 vehicles are not parsed here.
    for (auto _ : state)
        benchmark::DoNotOptimize(ReadJson<SaveObject>(text, Json::Plain));
}

BENCHMARK(Parse);

} // namespace
