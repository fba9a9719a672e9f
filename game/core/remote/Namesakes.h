#pragma once

#include <boost/describe/members.hpp>
#include <boost/mp11/algorithm.hpp>
#include <string_view>
#include <type_traits>

namespace KV
{

/// Calls with each public member of a document and the one that a configuration calls by the same name. What `call`
/// takes decides which of these pairs count:
///
///     EachNamesake<Document, Config>([&]<class T>(std::optional<T> Document::* member, T Config::* field) { … });
template <class Document, class Config, class Call>
void EachNamesake(Call call)
{
    using namespace boost::describe;
    using boost::mp11::mp_for_each;
    mp_for_each<describe_members<Document, mod_public>>([&]<class Member>(Member) {
        mp_for_each<describe_members<Config, mod_public | mod_inherited>>([&]<class Field>(Field) {
            if constexpr (std::string_view(Member::name) == Field::name)
                if constexpr (std::is_invocable_v<Call, decltype(Member::pointer), decltype(Field::pointer)>)
                    call(Member::pointer, Field::pointer);
        });
    });
}

} // namespace KV
