#pragma once

#include "engine/core/Living.h"
#include "engine/data/TypeInfo.h"

#include <boost/describe/class.hpp>
#include <string>

namespace Engine
{

class AssetReader;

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

    /// The fields have been read from a file or a document. An Error that leaves it is reported as a fault of the text.
    virtual void OnRead() {}

    /// The application ends, and references among assets are about to be cut.
    virtual void OnUnloaded() {}

    /// Takes over what a file of ours says: the described members, unless a class has a form of its own.
    virtual void Read(AssetReader& reader, const JsonValue& from);

    /// Visits what the asset consists of besides itself, such as a template's components: `where` tells people which
    /// part it is.
    using PartVisit = std::function<void(const TypeInfo& type, void* part, const std::string& where)>;

    virtual void EachPart(const PartVisit&) {}

    /// The part that serves who loads the file as a `type`; null when there is none. The classes of such parts have a
    /// member IsPartOfAssets, so that a shared_ptr to one stands for the path of its asset.
    virtual void* FindPart(const TypeInfo&) { return nullptr; }

    /// Whether it is the asset itself, or one of its parts.
    virtual bool Has(const Living& part) const { return &part == this; }

private:
    std::string name;
    BOOST_DESCRIBE_CLASS(Asset, (), (), (), ())
};

} // namespace Engine
