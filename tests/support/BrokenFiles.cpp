/*
 * Takes the expected sentence from each broken file, gathers the reported faults by file, and
 * compares both maps, so a missing fault and one in another file fail alike.
 */
#include "tests/support/BrokenFiles.h"

#include "engine/core/Files.h"
#include "engine/data/Assets.h"

#include <gtest/gtest.h>
#include <map>

using namespace Engine;

void ExpectFaultsAsWritten(Assets& assets, const std::filesystem::path& brokenFiles)
{
    std::map<std::string, std::string> expected, found;
    for (const auto& entry : std::filesystem::directory_iterator(brokenFiles))
    {
        const std::string content = *ReadFile(entry.path());
        // Skips three characters: "// Wrong" gives "Wrong".
        expected[entry.path().generic_string()] = content.substr(3, content.find('\n') - 3);
    }
    assets.OnFault = [&](const AssetFault& fault) {
        const std::string text = fault.ToText();
        std::string& known = found[fault.File];
        known += (known.empty() ? "" : " AND ") + text.substr(fault.File.size() + (fault.Line > 0 ? 1 : 2));
    };
    assets.CheckAll();
    // The callback refers to local maps, so it must not outlive them.
    assets.OnFault = nullptr;
    EXPECT_EQ(found, expected);
}
