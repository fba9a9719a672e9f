#pragma once

#include "engine/data/TypeInfo.h"

#include <vector>

namespace Engine
{

/// Notices when any described member of an object has changed, whoever assigned it. Asking costs a few nanoseconds.
class FieldWatch
{
public:
    FieldWatch() = default;
    FieldWatch(const TypeInfo& type, const void* object);

    /// True when something differs from the last call, or from when the watch was made.
    bool HasChanged(const void* object);

private:
    struct Run // plain memory
    {
        std::size_t Offset, Size;
    };

    struct Field
    {
        const Member* What;
        TypeInfo::Owned Copy;
    };

    std::vector<Run> runs;
    std::vector<std::byte> memory;
    std::vector<Field> fields; // what has to be compared by its type
};

} // namespace Engine
