/*
 * Holds the part of remote loading that doesn't depend on the type of the document. The derived
 * loader supplies the text through DataSource and its type through DataType, and TryDeserialize
 * reads one as the other.
 */
#include "game/core/remote/RemoteConfigLoader.h"

#include "engine/core/ClassName.h"
#include "engine/core/Log.h"
#include "partners/MoravelSdk.h"

#include <boost/json/value.hpp>
#include <fmt/format.h>

namespace KV
{

const Partners::MoravelGameConfig& RemoteConfigLoaderBase::Documents()
{
    return Partners::MoravelSdk::Current().GameConfig();
}

void RemoteConfigLoaderBase::LogDefaultConfig() const
{
    LogErrors([this] {
        const std::string document = Redacted(SerializeDefaultConfig(), DataType());
        Log::Info(fmt::format("Remote {} default: {}", ShortClassName(*this), document));
    });
}

bool RemoteConfigLoaderBase::TryDeserialize(void* data) const
{
    const std::string document = DataSource();
    if (document.empty()) return false;
    try
    {
        const JsonValue tree = ParseTree(document);
        // These carry nothing and count as empty. Otherwise "{}" would be loaded and reset the
        // members that aren't optional.
        if (tree.is_null() || (tree.is_object() && tree.get_object().empty())) return false;
        ReadTree(tree, dialect, DataType(), data);
        return true;
    }
    catch (...)
    {
        // After false the data must not be used; TryPullRemoteData drops its local object.
        LogFailure("Can't deserialize as ");
        return false;
    }
}

void RemoteConfigLoaderBase::LogFailure(std::string_view action) const
{
    // Only a catch block may call this, since there is no current exception elsewhere.
    const std::exception_ptr error = std::current_exception();
    Log::Error(fmt::format("{}{}: {}", action, DataType().Name(), Redacted(DataSource(), DataType())));
    Log::Exception(error);
}

} // namespace KV
