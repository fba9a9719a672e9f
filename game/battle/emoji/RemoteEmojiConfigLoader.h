/*
 * Passes the emoji settings of a remote document on to the base loader, but first turns away a
 * document whose restriction list holds a null entry. Such a document ends in a logged error
 * before the base class sees it.
 */
#pragma once

#include "engine/core/Log.h"
#include "game/battle/emoji/EmojisConfig.h"
#include "game/core/remote/RemoteFieldsLoader.h"

namespace KV
{

struct RemoteEmojiConfigData
{
    std::optional<Restrictions> ActivityRestrictions;
};
BOOST_DESCRIBE_STRUCT(RemoteEmojiConfigData, (), (ActivityRestrictions))

class RemoteEmojiConfigLoader : public RemoteFieldsLoader<RemoteEmojiConfigData, EmojisConfig>
{
public:
    using RemoteFieldsLoader::RemoteFieldsLoader;

    std::string DataSource() const override { return Documents().Emoji; }

protected:
    void LoadRemoteData(const RemoteEmojiConfigData& data) override
    {
        // A list that is absent is not looked at, and an empty one counts zero nulls, so both
        // pass.
        if (data.ActivityRestrictions && std::ranges::count(*data.ActivityRestrictions, nullptr) > 0)
            return Log::Error("Emoji remote config: ActivityRestrictions must not contain null entries.");
        RemoteFieldsLoader::LoadRemoteData(data);
    }
};

} // namespace KV
