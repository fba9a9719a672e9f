/*
 * Lays remote values over the authored clock settings. GetDefaultConfig offers the present
 * settings as defaults, and LoadRemoteData writes what the document gives back into the same
 * TrustedClockConfig. Since that is changed in place, whoever holds a reference to it reads the
 * new values.
 */
#pragma once

#include "game/core/clock/TrustedClockConfig.h"
#include "game/core/remote/RemoteConfigLoader.h"

namespace KV
{

struct RemoteTrustedClockConfigData
{
    std::string Url;
    // Empty means that the document says nothing, which a plain 0 could not express.
    std::optional<int> TimeoutSeconds, RetrySeconds;
};
BOOST_DESCRIBE_STRUCT(RemoteTrustedClockConfigData, (), (Url, TimeoutSeconds, RetrySeconds))

class RemoteTrustedClockConfigLoader : public RemoteConfigLoader<RemoteTrustedClockConfigData>
{
public:
    explicit RemoteTrustedClockConfigLoader(TrustedClockConfig& config) : config(config) {}

    std::string DataSource() const override { return Documents().ServerTime; }

protected:
    RemoteTrustedClockConfigData GetDefaultConfig() const override
    {
        return {config.Url, config.TimeoutSeconds, config.RetrySeconds};
    }

    void LoadRemoteData(const RemoteTrustedClockConfigData& data) override
    {
        using Config = TrustedClockConfig;
        if (!data.Url.empty()) config.Url = data.Url;
        // The member is passed along because its mark holds the lower bound: 1 here, 5 for
        // RetrySeconds.
        if (data.TimeoutSeconds) config.TimeoutSeconds = Limited(&Config::TimeoutSeconds, *data.TimeoutSeconds);
        if (data.RetrySeconds) config.RetrySeconds = Limited(&Config::RetrySeconds, *data.RetrySeconds);
    }

private:
    TrustedClockConfig& config;
};

} // namespace KV
