/*
 * Lays the publisher's document over RateUsConfig; the base class pairs the members by name.
 */
#pragma once

#include "game/core/rating/RateUsConfig.h"
#include "game/core/remote/RemoteFieldsLoader.h"

namespace KV
{

struct RemoteRateUsConfigData
{
    // Without a value the configuration keeps its own restrictions. The type is qualified because
    // the member has the same name.
    std::optional<KV::Restrictions> Restrictions;
};
BOOST_DESCRIBE_STRUCT(RemoteRateUsConfigData, (), (Restrictions))

class RemoteRateUsConfigLoader : public RemoteFieldsLoader<RemoteRateUsConfigData, RateUsConfig>
{
public:
    using RemoteFieldsLoader::RemoteFieldsLoader;

    std::string DataSource() const override { return Documents().RateUs; }
};

} // namespace KV
