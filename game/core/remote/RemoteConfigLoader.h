#pragma once

#include "engine/data/Json.h"
#include "game/core/remote/IRemoteDataSource.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "partners/MoravelGameConfig.h"

#include <optional>
#include <string>
#include <string_view>

namespace KV
{

/// What all loaders have in common, whatever their documents hold.
class RemoteConfigLoaderBase : public IGameEntryPointLoadable, public IRemoteDataSource<std::string>
{
public:
    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterMoravel; }

    /// What the document is read as.
    virtual const TypeInfo& DataType() const = 0;

    /// Logs the document that would say what the configuration says now, without its secrets: for authors who begin
    /// one.
    void LogDefaultConfig() const;

protected:
    explicit RemoteConfigLoaderBase(Json dialect) : dialect(std::move(dialect)) {}

    /// The publisher's, as far as they have arrived.
    static const Partners::MoravelGameConfig& Documents();

    virtual std::string SerializeDefaultConfig() const = 0;

    /// False for a document that is empty, and for one that doesn't fit, which is logged.
    bool TryDeserialize(void* data) const;

    /// Logs the document without its secrets, and the exception in flight.
    void LogFailure(std::string_view action) const;

    const Json dialect;
};

/// Lays a document of the publisher over a configuration that came with the game, before the save is loaded. So read
/// the configuration when a value is needed: who copies one in a constructor has the old one.
///
/// T is the document: a record whose members are optional, because it changes what it carries and nothing else. Most
/// loaders are RemoteFieldsLoaders, which copy the members by themselves.
///
/// A document that can't be read changes nothing; the log says why, and the start goes on.
template <class T>
class RemoteConfigLoader : public RemoteConfigLoaderBase
{
public:
    explicit RemoteConfigLoader(Json dialect = Json::Tagged) : RemoteConfigLoaderBase(std::move(dialect)) {}

    const TypeInfo& DataType() const override { return TypeOf<T>(); }

    Task<> OnEntryPointLoading() override
    {
        try
        {
            if (const T* data = TryPullRemoteData()) LoadRemoteData(*data);
        }
        catch (...)
        {
            LogFailure("Can't load ");
        }
        return {};
    }

    /// What the document says; null without one that can be read.
    const T* TryPullRemoteData()
    {
        if (T data; !remoteDataCache && TryDeserialize(&data)) remoteDataCache = std::move(data);
        return remoteDataCache ? &*remoteDataCache : nullptr;
    }

    std::string Serialize(const T& data) const { return WriteJson(data, dialect); }

protected:
    /// All that the configuration says now.
    virtual T GetDefaultConfig() const = 0;

    /// Writes what the document carries onto the configuration, which keeps what was written before an error.
    virtual void LoadRemoteData(const T& data) = 0;

    std::string SerializeDefaultConfig() const override { return Serialize(GetDefaultConfig()); }

    // The field stays as it is when the document doesn't carry the value. What isn't optional, the document decides.

    template <class Field>
    static void Override(Field& field, const std::optional<Field>& value)
    {
        if (value) field = *value;
    }

    template <class Object>
    static void Override(std::shared_ptr<Object>& field, const std::shared_ptr<Object>& value)
    {
        if (value) field = value;
    }

    template <class Field>
    static void Override(Field& field, const Field& value)
    {
        field = value;
    }

private:
    std::optional<T> remoteDataCache;
};

} // namespace KV
