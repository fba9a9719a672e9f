#pragma once

#include "game/core/remote/Namesakes.h"
#include "game/core/remote/RemoteConfigLoader.h"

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
/// A member that is called otherwise is the matter of the class itself: it names it behind the configuration,
/// `RemoteFieldsLoader<RemoteGameConfigData, GameConfig, &RemoteGameConfigData::Speed>`, and extends both functions
/// below. Any other that the configuration doesn't have, or has as private, doesn't compile.
template <class T, class Config, auto... OwnMembers>
class RemoteFieldsLoader : public RemoteConfigLoader<T>
{
public:
    explicit RemoteFieldsLoader(Config& config) : config(config) {}

protected:
    T GetDefaultConfig() const override
    {
        T data;
        EachField([&](auto member, auto field) { data.*member = config.*field; });
        return data;
    }

    void LoadRemoteData(const T& data) override
    {
        EachField([&](auto member, auto field) { this->Override(config.*field, data.*member); });
    }

    /// Brings fields within the limits that are marked for them, whatever the document said.
    void Limit(auto... fields) { ((config.*fields = Limited(fields, config.*fields)), ...); }

    Config& config;

private:
    using Members = boost::describe::describe_members<T, boost::describe::mod_public>;
    using Fields =
        boost::describe::describe_members<Config, boost::describe::mod_public | boost::describe::mod_inherited>;

    template <auto>
    struct Pointer;

    template <class Member, template <class...> class List, class... Field>
    static consteval bool HasNamesake(List<Field...>)
    {
        return (... || (std::string_view(Member::name) == Field::name));
    }

    template <class Call>
    static void EachField(Call call)
    {
        boost::mp11::mp_for_each<Members>([]<class Member>(Member) {
            constexpr bool isOwn = (... || std::is_same_v<Pointer<Member::pointer>, Pointer<OwnMembers>>);
            static_assert(isOwn || HasNamesake<Member>(Fields()),
                          "The configuration has no public field of this name: the loader must load it itself.");
        });
        EachNamesake<T, Config>(call);
    }
};

} // namespace KV
