/*
 * Publishes JSON documents under a key and lets the matching remote loader apply them to a config
 * that already holds authored values. The config is then written back as authored JSON and
 * compared, together with the first error in the log. Expect does this for both loaders, with a
 * fresh publisher and config for each case. Shooting documents change single fields, while wind
 * documents replace the whole config.
 */
#include "game/combat/CombatTypes.h"
#include "game/combat/shots/RemoteShootingConfigLoader.h"
#include "game/combat/wind/RemoteWindConfigLoader.h"
#include "tests/support/Publisher.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace KV;

namespace
{

struct Case
{
    std::string Document, Config; // the second as an author would write it
    bool IsRefused = false;
};

template <class Loader, class Config>
void Expect(const std::string& key, void (*author)(Config&), const std::vector<Case>& cases)
{
    for (const auto& [document, expected, isRefused] : cases)
    {
        // Names the document in every failure below, since all the cases share the same
        // assertions.
        SCOPED_TRACE(document);
        Publisher publisher(key, document);
        RegisterCombatTypes(publisher.Types);
        Config config;
        author(config);
        // Begins after publishing and authoring, so that what is captured comes from loading and
        // writing back.
        const LogCapture log;
        Loader(config).OnEntryPointLoading().Result();
        EXPECT_EQ(WriteAuthored(TypeOf<Config>(), &config, {}), expected);
        // The error quotes the whole document. For an accepted one the first error has to be an
        // empty string.
        EXPECT_EQ(FirstError(log),
                  isRefused ? "Can't deserialize as Remote" + key + "ConfigData: " + document : std::string());
    }
}

TEST(ShootingDocument, ChangesWhatItCarries)
{
    // Something other than a default value must be in the config, or a refused document that wiped
    // it would go unnoticed.
    const auto author = [](ShootingConfig& config) { config.AimReleaseStabilization.Window = 0.5f; };
    const std::string same = R"({"AimReleaseStabilization":{"Window":0.5}})";

    // Absent, null and unknown fields change nothing, and numbers are clamped: 0 becomes 10 and
    // 5000 becomes 1000. A nested object is replaced whole, so sending Enabled alone loses the
    // authored Window. A refusal is total: the good PitchSensitivity of 45 is dropped along with
    // the AimProcessing that lacks a type.
    Expect<RemoteShootingConfigLoader, ShootingConfig>(
        "Shooting", author,
        {{"", same},
         {R"({"PitchSensitivity":45,"YawSensitivity":null,"Unknown":1})",
          R"({"PitchSensitivity":45.0,"AimReleaseStabilization":{"Window":0.5}})"},
         {R"({"PitchSensitivity":0,"YawSensitivity":5000})",
          R"({"PitchSensitivity":10.0,"YawSensitivity":1000.0,"AimReleaseStabilization":{"Window":0.5}})"},
         {R"({"AimReleaseStabilization":{"Enabled":false},"AimFeedbackDegreesPerStep":2})",
          R"({"AimReleaseStabilization":{"Enabled":false},"AimFeedback":{"DegreesPerStep":2.0}})"},
         {R"({"AimProcessing":{"$type":"PlayerAimProcessingChainConfig, Game","Steps":[)"
          R"({"$type":"PlayerAimOneEuroConfig, Game","Beta":5}]}})",
          R"({"AimProcessing":{"$type":"KV.Skarnhold.PlayerAimProcessingChainConfig, Game","Steps":[)"
          R"({"$type":"KV.Skarnhold.PlayerAimOneEuroConfig, Game","Beta":5.0}]},"AimReleaseStabilization":{"Window":0.5}})"},
         {R"({"PitchSensitivity":45,"AimProcessing":{"Beta":5}})", same, true},
         {R"({"AimProcessing":{"$type":"BoolRestriction, Game"}})", same, true},
         {R"({"PitchSensitivity":"much"})", same, true}});
}

TEST(WindDocument, DecidesAboutAllOfTheWind)
{
    const auto author = [](WindConfig& config) { config.WindyLevelProbability = 0.5f; };
    const std::string same = R"({"WindyLevelProbability":0.5})";

    // An empty object leaves the config alone, but a document with one field resets the others to
    // zero, false or empty lists. ApplyWindToTrajectoryPreview shows up in the result when false
    // and is left out when true. A range is read as from and to, and written as a pair.
    Expect<RemoteWindConfigLoader, WindConfig>(
        "Wind", author,
        {{"{}", same},
         {R"({"WindyLevelProbability":1})",
          R"({"ActivityRestrictions":[],"WindyLevelProbability":1.0,"MaximumYawDeflectionDegrees":0.0,)"
          R"("ReferenceDeflectionDistance":0.0,"ApplyWindToTrajectoryPreview":false,"Weathers":[]})"},
         {R"({"ActivityRestrictions":[{"$type":"KV.Restrictions.BoolRestriction, Game","Pass":true}],)"
          R"("WindyLevelProbability":1,"MaximumYawDeflectionDegrees":10,"ReferenceDeflectionDistance":40,)"
          R"("ApplyWindToTrajectoryPreview":true,"Weathers":[{"StrengthDegrees":{"from":-8,"to":8},"Weight":2}]})",
          R"({"ActivityRestrictions":[{"$type":"KV.Restrictions.BoolRestriction, Game","Pass":true}],"WindyLevelProbability":1.0,)"
          R"("MaximumYawDeflectionDegrees":10.0,"ReferenceDeflectionDistance":40.0,)"
          R"("Weathers":[{"StrengthDegrees":[-8.0,8.0],"Weight":2.0}]})"},
         {R"({"Weathers":[{"StrengthDegrees":8}]})", same, true},
         {R"({"ActivityRestrictions":[{"Pass":true}]})", same, true}});
}

} // namespace
