#pragma once

#include "game/core/rating/RateUsConfig.h"
#include "game/core/remote/RemoteConfigLoader.h"

namespace KV
{

struct RemoteRateUsConfigData
{
    std::optional<KV::Restrictions> Restrictions;
};
BOOST_DESCRIBE_STRUCT(RemoteRateUsConfigData, (), (Restrictions))

class RemoteRateUsConfigLoader : public RemoteConfigLoader<RemoteRateUsConfigData>
{
public:
    explicit RemoteRateUsConfigLoader(RateUsConfig& config) : config(config) {}

    std::string DataSource() const override { return Documents().RateUs; }

protected:
    RemoteRateUsConfigData GetDefaultConfig() const override { return {config.Restrictions}; }

    void LoadRemoteData(const RemoteRateUsConfigData& data) override
    {
        Override(config.Restrictions, data.Restrictions);
    }

private:
    RateUsConfig& config;
};

} // namespace KV
