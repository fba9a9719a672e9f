/*
 * Squeezes out the nulls that Remove left, keeps the order and renumbers places from 1, as 0 means
 * not listed.
 */
#include "engine/scene/UpdateList.h"

namespace Engine
{

std::size_t UpdateList::Close()
{
    if (gaps == 0) return entries.size();
    std::erase(entries, nullptr);
    for (std::size_t i = 0; i < entries.size(); i++)
        entries[i]->places[kind] = static_cast<int>(i + 1);
    gaps = 0;
    return entries.size();
}

} // namespace Engine
