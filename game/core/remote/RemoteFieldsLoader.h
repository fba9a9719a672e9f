#pragma once

#include "game/core/remote/RemoteConfigLoader.h"

#include <boost/describe/members.hpp>
#include <boost/mp11/algorithm.hpp>

namespace KV
{

/// Base of the loaders whose documents call their members as the configuration calls its fields. There it is enough to
/// say where the document is:
///
///     class RemoteRateUsConfigLoader : public RemoteFieldsLoader<RemoteRateUsConfigData, RateUsConfig>
///     {
///     public:
///         using RemoteFieldsLoader::RemoteFieldsLoader;
///
///         std::string DataSource() const override { return Documents().RateUs; }
///     };
///
/// A member that is called otherwise is the matter of the class itself, which extends both functions below.
template <class T, class Config>
class RemoteFieldsLoader : public RemoteConfigLoader<T>
{
public:
    explicit RemoteFieldsLoader(Config& config) : config(config) {}

protected:
    T GetDefaultConfig() const override
    {
        T data;
        EachNamesake([&](auto member, auto field) { data.*member = config.*field; });
        return data;
    }

    void LoadRemoteData(const T& data) override
    {
        EachNamesake([&](auto member, auto field) { this->Override(config.*field, data.*member); });
    }

    Config& config;

private:
    template <class Call>
    static void EachNamesake(Call call)
    {
        using namespace boost;
        using Members = describe::describe_members<T, describe::mod_public>;
        using Fields = describe::describe_members<Config, describe::mod_public | describe::mod_inherited>;
        mp11::mp_for_each<Members>([&]<class Member>(Member) {
            mp11::mp_for_each<Fields>([&]<class Field>(Field) {
                if constexpr (std::string_view(Member::name) == Field::name) call(Member::pointer, Field::pointer);
            });
        });
    }
};

} // namespace KV
