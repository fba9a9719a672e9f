/*
 * Checks that a RemoteConfig with incomplete or repeated entries names the exact list, index and
 * reason. Each row sets both lists and compares the one sentence that validation returns, or its
 * absence when the lists are fine.
 */
#include "game/levels/RemoteConfig.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

TEST(RemoteKeys, AreCompleteAndNameEachConfigurationOnce)
{
    const auto easy = std::make_shared<BotDifficultyConfig>("Easy"),
               hard = std::make_shared<BotDifficultyConfig>("Hard");
    const auto calm = std::make_shared<BotAimStyleConfig>("Calm");
    const std::string here = "RemoteConfig 'Keys': ";

    // Keys are compared with their case, so bot and Bot may stand together, while a key of one
    // blank counts as empty. Neither a key nor a config may appear twice in its list.
    const struct
    {
        std::vector<RemoteBotDifficultyReference> Difficulties;
        std::vector<RemoteBotAimStyleReference> Styles;
        std::string Fault;
    } cases[] = {
        {{{"bot", easy}, {"Bot", hard}}, {{"calm", calm}}, ""},
        {{{"bot", easy}, {" ", hard}}, {{"", calm}}, here + "BotDifficulties[1].Key must not be empty."},
        {{{"bot", easy}, {"bot", hard}}, {}, here + "BotDifficulties[1].Key 'bot' is duplicated."},
        {{{"bot", nullptr}}, {}, here + "BotDifficulties[0].Config must reference a bot difficulty."},
        {{{"a", easy}, {"b", easy}}, {}, here + "BotDifficulties[1].Config 'Easy' is registered more than once."},
        {{}, {{"", calm}}, here + "BotAimStyles[0] must contain a reference with a nonempty Key."},
        {{}, {{"a", calm}, {"b", calm}}, here + "BotAimStyles[1].Config must reference a config registered only once."},
    };

    for (const auto& [difficulties, styles, fault] : cases)
    {
        RemoteConfig keys("Keys");
        keys.BotDifficulties = difficulties;
        keys.BotAimStyles = styles;
        EXPECT_EQ(keys.GetValidationError().value_or(""), fault);
    }
}

} // namespace
