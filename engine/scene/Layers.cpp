/*
 * Turns layer names or numbers from files into the bits of a LayerMask. Mark adds the short form,
 * which calls Layers::Read for each entry, and Read looks names up in the asset "Configs/Layers".
 */
#include "engine/scene/Layers.h"

#include "engine/data/Assets.h"
#include "engine/data/Json.h"
#include "engine/data/Suggest.h"
#include "engine/scene/LayerMask.h"

#include <algorithm>
#include <boost/json/array.hpp>
#include <boost/json/string.hpp>
#include <boost/json/value.hpp>
#include <fmt/format.h>

namespace Engine
{

std::optional<int> Layers::Find(std::string_view name) const
{
    const auto found = std::ranges::find(Names, name);
    return found == Names.end() ? std::nullopt : std::optional(static_cast<int>(found - Names.begin()));
}

int Layers::Read(const JsonValue& from)
{
    // 31 is accepted; 32 or -1 falls through to the error below, as it isn't a string.
    if (from.is_int64() && from.get_int64() >= 0 && from.get_int64() < 32) return static_cast<int>(from.get_int64());
    if (!from.is_string()) throw JsonError("Expected the name of a layer, or its number from 0 to 31");
    const std::string_view name = from.get_string();
    const auto layers = Assets::Current().Find<Layers>("Configs/Layers");
    const std::optional<int> layer = layers ? layers->Find(name) : std::nullopt;
    if (layer) return *layer;
    std::vector<std::string_view> names;
    // Without the asset no name is known, and the list of candidates stays empty.
    if (layers) names.assign(layers->Names.begin(), layers->Names.end());
    throw JsonError(fmt::format("There is no layer \"{}\"", name), {}, 0, 0, Suggest(name, names));
}

void Mark(Marks<LayerMask>& marks)
{
    marks.Short([](const JsonValue& from, LayerMask& to) {
        if (from.is_object()) return false;
        // Cleared first, because a fresh mask holds all layers: [0, 3] gives 1 | 8 = 9, and []
        // gives none.
        to = LayerMask::None();
        if (const auto* names = from.if_array())
            for (const JsonValue& name : *names)
                to.Bits |= 1u << Layers::Read(name);
        else
            to.Bits = 1u << Layers::Read(from);
        return true;
    });
}

} // namespace Engine
