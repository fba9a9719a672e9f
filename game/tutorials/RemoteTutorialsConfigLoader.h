/*
 * Describes the remote data for tutorials, an id with optional restrictions for each lesson, and
 * the loader that applies it to the local config.
 */
#pragma once

#include "game/core/remote/RemoteConfigLoader.h"
#include "game/tutorials/TutorialsConfig.h"

namespace KV
{

struct RemoteTutorialData
{
    std::string Id;
    // No value means no change. The type needs its KV:: because the member bears the same name.
    std::optional<KV::Restrictions> Restrictions;
};
BOOST_DESCRIBE_STRUCT(RemoteTutorialData, (), (Id, Restrictions))

struct RemoteTutorialsConfigData
{
    std::vector<std::shared_ptr<RemoteTutorialData>> Tutorials;
};
BOOST_DESCRIBE_STRUCT(RemoteTutorialsConfigData, (), (Tutorials))

/// Changes from afar when known lessons come, and nothing else of them.
class RemoteTutorialsConfigLoader : public RemoteConfigLoader<RemoteTutorialsConfigData>
{
public:
    explicit RemoteTutorialsConfigLoader(TutorialsConfig& config) : config(config) {}

    std::string DataSource() const override { return Documents().Tutorials; }

protected:
    RemoteTutorialsConfigData GetDefaultConfig() const override;
    void LoadRemoteData(const RemoteTutorialsConfigData& data) override;

private:
    // Changed in place, so whoever shares this config sees the new restrictions. It must outlive
    // the loader.
    TutorialsConfig& config;
};

} // namespace KV
