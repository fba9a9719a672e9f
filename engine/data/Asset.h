#pragma once

#include "engine/core/Living.h"

#include <string>

namespace Engine
{

/// Data that many share and nobody owns alone: configurations, meshes, materials, pictures, sounds. It is held by
/// std::shared_ptr and compared by identity. Documents and debug pages may change it in place; everybody sees that at
/// once.
class Asset : public Living
{
public:
    explicit Asset(std::string name = {}) : name(std::move(name)) {}

    /// Its file's name, known before the fields are read; or what its maker called it.
    const std::string& Name() const { return name; }

    void SetName(std::string value) { name = std::move(value); }

    /// The fields have been read from a file or a document.
    virtual void OnRead() {}

    /// The application ends, and references among assets are about to be cut.
    virtual void OnUnloaded() {}

private:
    std::string name;
};

} // namespace Engine
