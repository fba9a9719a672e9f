#pragma once

#include "engine/data/TypeOf.h"

#include <filesystem>

namespace Partners
{

/// The place of a file of the partners in the data folder.
std::filesystem::path PartnersFile(std::string_view name);

void ReadState(const std::filesystem::path& file, const Engine::TypeInfo& type, void* state);
void WriteState(const std::filesystem::path& file, const Engine::TypeInfo& type, const void* state);

/// What a partner remembers between two runs. A missing file gives a fresh state. What is damaged costs no more
/// than itself; then a copy of the file is set aside as "….damaged", with a logged error.
template <class T>
T ReadState(const std::filesystem::path& file)
{
    T state;
    ReadState(file, Engine::TypeOf<T>(), &state);
    return state;
}

/// On the disk when this returns.
template <class T>
void WriteState(const std::filesystem::path& file, const T& state)
{
    WriteState(file, Engine::TypeOf<T>(), &state);
}

} // namespace Partners
