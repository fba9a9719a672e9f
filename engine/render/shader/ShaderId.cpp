#include "engine/render/shader/ShaderId.h"

#include <deque>
#include <map>

namespace Engine
{

namespace
{

/// Names live as long as the program: numbers stand in static variables all over it.
struct NameTable
{
    std::deque<std::string> names{""};
    std::map<std::string_view, int> numbers{{"", 0}};
};

NameTable& Names()
{
    static NameTable table;
    return table;
}

} // namespace

ShaderId::ShaderId(std::string_view name)
{
    NameTable& table = Names();
    const auto known = table.numbers.find(name);
    if (known != table.numbers.end())
    {
        number = known->second;
        return;
    }
    number = static_cast<int>(table.names.size());
    table.numbers.emplace(table.names.emplace_back(name), number);
}

const std::string& ShaderId::Name() const
{
    return Names().names[static_cast<std::size_t>(number)];
}

} // namespace Engine
