/*
 * Checks the level campaign, the opponent pools and the bot tiers, above all how they meet faulty
 * data. The first test breaks a valid Campaign and compares the message. The loader tests publish
 * a document, run the loader and then look at the configs and the log; the rule they share is that
 * a document with a fault changes nothing. The tier test reads tiers from JSON, writes them back
 * and then tries faulty ones.
 */
#include "game/levels/RemoteLevelsProgressionConfigLoader.h"
#include "game/levels/bots/RemoteBotDifficultyTiers.h"
#include "game/levels/opponents/RemoteOpponentPoolsConfigLoader.h"
#include "tests/support/Publisher.h"

#include <gtest/gtest.h>
#include <limits>

using namespace KV;

namespace
{

// Without a selector the pool has no adaptive bots, which is what makes "weak" a faulty key for
// the pools loader.
std::shared_ptr<OpponentPoolConfig> Pool(const char* name, std::shared_ptr<IOpponentBotSelector> bots = nullptr)
{
    auto pool = std::make_shared<OpponentPoolConfig>(name);
    pool->BotSelector = std::move(bots);
    return pool;
}

/// Two levels, and a campaign that begins in the first one.
struct Campaign
{
    Campaign()
    {
        // Catalog and setups share the same LevelConfig objects. Validation goes by the object and
        // not by its id: another config also called Mill is refused as no entry of LevelsConfig.
        Catalog.Configs = {Mill, Quarry};
        Config.Seed = 7;
        Config.NumberedLevels = {{1, {.LevelConfig = Mill, .OpponentPools = {Weak}}}};
        Config.RandomLevels = {{"Quarry", 2, 0, {.LevelConfig = Quarry, .OpponentPools = {Weak}}}};
        // Documents name pools by these lower case keys; the pools' own names are capitalised, so
        // "Strong" is an unknown key.
        Registry.OpponentPools = {{"weak", Weak}, {"strong", Strong}};
    }

    std::shared_ptr<LevelConfig> Mill = std::make_shared<LevelConfig>("Mill"),
                                 Quarry = std::make_shared<LevelConfig>("Quarry");
    std::shared_ptr<OpponentPoolConfig> Weak = Pool("Weak"), Strong = Pool("Strong");
    LevelsConfig Catalog;
    LevelsProgressionConfig Config{"Campaign"};
    RemoteConfig Registry{"Keys"};
};

TEST(LevelsProgression, TellsWhichEntryIsWrong)
{
    // Each case spoils a campaign that is otherwise valid. The index in a sentence counts from 0
    // and names the later of two duplicates: a copy of NumberedLevels[0] is reported as
    // NumberedLevels[1].
    const struct
    {
        std::string Sentence;
        std::function<void(Campaign&)> Break;
    } cases[] = {
        {"LevelsConfig[1] must have a non-empty, unique level id.", [](auto& all) { all.Quarry->SetId("Mill"); }},
        {"NumberedLevels[1] must contain a positive, unique level number.",
         [](auto& all) { all.Config.NumberedLevels.push_back(all.Config.NumberedLevels[0]); }},
        {"RandomLevels[0] must contain a non-empty, unique stable id.",
         [](auto& all) { all.Config.RandomLevels[0].StableId = " "; }},
        {"RandomLevels[0].Weight must be finite and greater than zero.",
         [](auto& all) { all.Config.RandomLevels[0].Weight = std::numeric_limits<float>::infinity(); }},
        {"NumberedLevels[0].Setup.LevelConfig must reference an entry from LevelsConfig.",
         [](auto& all) { all.Config.NumberedLevels[0].Setup.LevelConfig = std::make_shared<LevelConfig>("Mill"); }},
        {"RandomLevels[0].Setup.OpponentPools must contain at least one entry.",
         [](auto& all) { all.Config.RandomLevels[0].Setup.OpponentPools.clear(); }},
        {"RandomLevels[0].Setup.OpponentPools[1] is null.",
         [](auto& all) { all.Config.RandomLevels[0].Setup.OpponentPools.emplace_back(); }},
        {"NumberedLevels[0].Setup.OpponentPools[0]: Weighted bots require at least one config with a finite positive "
         "weight.",
         [](auto& all) { all.Weak->BotSelector = std::make_shared<WeightedOpponentBotSelector>(); }},
        {"NumberedLevels[0].Setup.OpponentPools[0].NamesPool.Names[2] is empty or duplicated.",
         [](auto& all) {
             // The third name repeats the first, so index 2 is reported. Both lists use this pool,
             // and the sentence names the numbered level because that one is met first.
             all.Weak->NamesPool = std::make_shared<OpponentNamesPoolConfig>();
             all.Weak->NamesPool->Names = {"Ann", "Bob", "Ann"};
         }},
        {"NumberedLevels[0].Setup.WindyLevelProbability must be finite and in the [0, 1] range.",
         [](auto& all) {
             // Wind values are checked only under OverrideWindSettings: the last case leaves it
             // off, and the same 1.5 passes.
             all.Config.NumberedLevels[0].Setup.OverrideWindSettings = true;
             all.Config.NumberedLevels[0].Setup.WindyLevelProbability = 1.5f;
         }},
        {"NumberedLevels[0].Setup.WindWeathers[0] requires finite strengths, non-negative change and minimum "
         "magnitude, and a change probability in [0, 1].",
         [](auto& all) {
             WindWeatherConfig weather;
             weather.StrengthChangeDegrees = {5, -1};
             all.Config.NumberedLevels[0].Setup.OverrideWindSettings = true;
             all.Config.NumberedLevels[0].Setup.WindWeathers = {std::make_shared<WindWeatherConfig>(weather)};
         }},
        {"NumberedLevels and RandomLevels must not both be empty.",
         [](auto& all) { all.Config.NumberedLevels.clear(), all.Config.RandomLevels.clear(); }},
        {"", [](auto& all) { all.Config.NumberedLevels[0].Setup.WindyLevelProbability = 1.5f; }}, // nobody reads it
    };

    for (const auto& [sentence, breakIt] : cases)
    {
        // A new campaign each time, so that one break does not reach the next case.
        Campaign all;
        breakIt(all);
        // Stays empty when nothing is thrown, which is what the case without a sentence expects.
        std::string told;
        try
        {
            all.Config.ValidateConfiguration(all.Catalog);
        }
        catch (const InvalidOperationError& error)
        {
            told = error.Sentence();
        }
        EXPECT_EQ(told, sentence.empty() ? "" : "LevelsProgressionConfig 'Campaign': " + sentence);
    }
}

TEST(LevelsProgression, ChangesFromAfarAsAWholeOrNotAtAll)
{
    const std::string strong = R"({"LevelId":"Mill","OpponentPoolKeys":["strong"]})";

    // Top members that are absent or null keep their old value, while an empty list replaces the
    // old one: "RandomLevels":[] leaves just level 1. Faulty documents that also say "Seed":9
    // still expect the seed 7, so the good part is not applied either.
    const struct
    {
        // Outcome reads as the seed, then number, level and pool of each numbered level, then id
        // and pool of each random one. An empty Outcome means that the campaign stays as it was.
        std::string Document, Outcome, Error;
    } cases[] = {
        {R"({"Seed":9})", "9: 1 Mill Weak, Quarry Weak", ""},
        {R"({"RandomLevels":[]})", "7: 1 Mill Weak", ""},
        {R"({"Seed":null,"NumberedLevels":[{"LevelNumber":3,"Setup":)" + strong + "}]}",
         "7: 3 Mill Strong, Quarry Weak", ""},
        {R"({"RandomLevels":[{"StableId":"a","Weight":1,"MinLevelNumber":-5,"Setup":)" + strong + "}]}",
         "7: 1 Mill Weak, a Strong", ""},
        {R"({"Seed":9,"Levels":[]})", "", "Levels"},
        {R"({"Seed":9,"NumberedLevels":[{"LevelNumber":3.0,"Setup":)" + strong + "}]}", "",
         "Expected an integer at NumberedLevels[0].LevelNumber."},
        {R"({"Seed":9,"NumberedLevels":[{"LevelNumber":3}]})", "", "NumberedLevels[0].Setup must not be null."},
        {R"({"RandomLevels":[{"StableId":"a","Weight":1,"Setup":)" + strong +
             R"(},{"StableId":"b","Weight":1,"Setup":{"LevelId":"Mill","OpponentPoolKeys":["Strong"]}}]})",
         "", "RandomLevels[1].Setup.OpponentPoolKeys[0]: unknown pool key 'Strong'."},
        {R"({"NumberedLevels":[{"LevelNumber":3,"Setup":{"LevelId":"Moon","OpponentPoolKeys":["weak"]}}]})", "",
         "NumberedLevels[0].Setup.LevelId: unknown level id 'Moon'."},
        {R"({"Seed":9,"NumberedLevels":[{"LevelNumber":0,"Setup":)" + strong + "}]}", "",
         "NumberedLevels[0] must contain a positive, unique level number."},
    };

    for (const auto& [document, outcome, error] : cases)
    {
        SCOPED_TRACE(document);
        Campaign all;
        // Published before the loader runs, and kept until the results have been read.
        const Publisher publisher("LevelsProgression", document);
        const LogCapture log;
        RemoteLevelsProgressionConfigLoader(all.Config, all.Catalog, all.Registry).OnEntryPointLoading().Result();
        std::string levels = std::to_string(all.Config.Seed) + ":";
        for (const auto& [number, setup] : all.Config.NumberedLevels)
            levels += " " + std::to_string(number) + " " + setup.LevelConfig->Id() + " " +
                      setup.OpponentPools[0]->Name() + ",";
        for (const auto& entry : all.Config.RandomLevels)
        {
            levels += " " + entry.StableId + " " + entry.Setup.OpponentPools[0]->Name() + ",";
            // The document with a MinLevelNumber of -5 is accepted too, and the value is raised to
            // 0.
            EXPECT_EQ(entry.MinLevelNumber, 0);
        }
        // Each entry above ends in a comma, so the last one is cut off.
        levels.pop_back();
        EXPECT_EQ(levels, outcome.empty() ? "7: 1 Mill Weak, Quarry Weak" : outcome);
        // An error is logged exactly when one is expected; the next line then looks for its text,
        // which may be just the name of the member at fault.
        EXPECT_EQ(FirstError(log).empty(), error.empty()) << FirstError(log);
        EXPECT_TRUE(error.empty() || log.Contains(error)) << error;
    }
}

TEST(OpponentPools, AreTunedFromAfarAsAWholeOrNotAtAll)
{
    // Values out of range are clamped and not refused: 1.2 becomes 0.95, 0 becomes 0.001 and -1
    // becomes 0. An unknown member such as "New" is passed over here, unlike in the campaign
    // document. Faulty documents with a good first entry of 0.6 still expect 0.8, so no entry is
    // applied before all have been checked.
    const struct
    {
        std::string Document, Error;
        float WinRate, StepDown, Start; // 0.8, 0.1, 0.5 at first
    } cases[] = {
        {R"({"Entries":[{"Key":"strong","TargetWinRate":1.2,"DifficultyStepDown":0,"StartDifficulty":-1}],"New":1})",
         "", 0.95f, 0.001f, 0},
        {R"({"Entries":[{"Key":"strong","StartDifficulty":0.3}]})", "", 0.8f, 0.1f, 0.3f},
        {R"({"Entries":[{"Key":"strong","TargetWinRate":0.6},{"Key":"strong"}]})",
         "Opponent pools remote config: Entries[1] requires a unique known opponent pool Key.", 0.8f, 0.1f, 0.5f},
        {R"({"Entries":[{"Key":"strong","TargetWinRate":0.6},{"Key":"weak"}]})",
         "Opponent pools remote config: Entries[1]: pool 'weak' has no adaptive bots.", 0.8f, 0.1f, 0.5f},
        {R"({"Entries":[{"Key":"strong","TargetWinRate":0.6},{"StartDifficulty":1}]})", "Key", 0.8f, 0.1f, 0.5f},
        {R"({"TargetWinRate":0.6})", "Entries", 0.8f, 0.1f, 0.5f},
    };

    for (const auto& [document, error, winRate, stepDown, start] : cases)
    {
        SCOPED_TRACE(document);
        const auto bots = std::make_shared<AdaptiveOpponentBotSelector>();
        RemoteConfig registry("Keys");
        registry.OpponentPools = {{"weak", Pool("Weak")}, {"strong", Pool("Strong", bots)}};
        const Publisher publisher("OpponentPools", document);
        const LogCapture log;
        RemoteOpponentPoolsConfigLoader(registry).OnEntryPointLoading().Result();
        EXPECT_EQ(std::tuple(bots->TargetWinRate, bots->DifficultyStepDown, bots->StartDifficulty),
                  std::tuple(winRate, stepDown, start));
        EXPECT_EQ(FirstError(log).empty(), error.empty()) << FirstError(log);
        EXPECT_TRUE(error.empty() || log.Contains(error)) << error;
    }
}

TEST(BotDifficultyTiers, GoByTheirKeysInDocuments)
{
    const auto easy = std::make_shared<BotDifficultyConfig>("Easy"),
               hard = std::make_shared<BotDifficultyConfig>("Hard");
    RemoteConfig registry("Keys");
    registry.BotDifficulties = {{"easy", easy}, {"hard", hard}};
    // Reads strictly, then turns keys into configs through the registry. The last two arguments
    // begin the messages, as in "Duels: Tiers[0]".
    const auto create = [&](const char* document) {
        const auto source = ReadJson<std::vector<RemoteBotDifficultyTier>>(document, Json::Strict);
        return RemoteBotDifficultyTiers::Create(source, registry, "Duels", "Tiers");
    };

    // Export must give this text back character for character, so the spacing and the 1.0 of the
    // weights matter.
    const char* document = R"([{"Difficulties":[{"Key":"easy","Weight":1.0}]},)"
                           R"({"Difficulties":[{"Key":"easy","Weight":1.0},{"Key":"hard","Weight":2.5}]}])";
    const std::vector<BotDifficultyTier> tiers = create(document);
    // The key must lead to the very object that the registry holds, not to a copy.
    EXPECT_EQ(tiers.at(1).Difficulties.at(1).Config, hard);
    EXPECT_EQ(WriteJson(RemoteBotDifficultyTiers::Export(tiers, registry, "Duels"), Json::Strict), document);

    // In the last document the first difficulty is valid, so the index 1 shows that the fault is
    // laid to the right one; a weight of 0 is not positive.
    for (const auto& [faulty, sentence] : std::initializer_list<std::pair<const char*, std::string>>{
             {"[]", "Duels: Tiers must not be empty."},
             {R"([{"Difficulties":[]}])", "Duels: Tiers[0] requires at least one difficulty."},
             {R"([{"Difficulties":[{"Key":"easy","Weight":1},{"Key":"hard","Weight":0}]}])",
              "Duels: Tiers[0].Difficulties[1] requires a known Key and a finite positive Weight."}})
    {
        try
        {
            create(faulty);
            // Does not leave the loop, so the other documents are still tried.
            ADD_FAILURE() << faulty;
        }
        catch (const InvalidOperationError& error)
        {
            EXPECT_EQ(error.Sentence(), sentence);
        }
    }
}

} // namespace
