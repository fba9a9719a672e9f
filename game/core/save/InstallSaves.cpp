/*
 * Registers the parts that load and save the player's progress: the file handler on the data
 * folder, the source that uses it, the migrations and the manager. The parts meet through their
 * interfaces, as the manager's constructor asks for an ISaveSource and for all ISaveDataMigration.
 */
#include "game/core/save/InstallSaves.h"

#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/save/migrations/Migration_1_0_3.h"
#include "game/core/save/migrations/Migration_1_0_7.h"
#include "game/core/save/migrations/Migration_1_2_0.h"
#include "saves/JsonSaveHandler.h"
#include "saves/LocalSaveSource.h"

using namespace Engine;
using namespace Durabel;

namespace KV
{

namespace
{

const Setting KeySetting("save-key", "KEY", "scrambles the save file, as on all devices that shall read it");

} // namespace

void InstallSaves(Builder& builder, Migration_1_1_1::FindProduct findProduct)
{
    Application& application = Application::Current();
    const Settings& settings = application.Settings();
    // Checked before anything is registered, so a missing key stops the start instead of surfacing
    // at the first load.
    if (settings.Has(DataSetting) && !settings.Has(KeySetting))
        throw InvalidOperationError(
            "The setting \"save-key\" is missing: without it the player's progress can't be read.");

    builder.Add<JsonSaveHandler>().With(application.DataFolder());
    builder.OnBuilt([](Scope& scope) { scope.Get<JsonSaveHandler>(); }); // a second game on this folder ends here
    builder.Add<BackgroundLocalSaveSource>()
        .With(std::string("save"), settings.Text(KeySetting))
        .As<ISaveSource, IRecoverableSaveSource>();

    // A new migration has to be added here under this interface, or the manager never receives it.
    builder.Add<Migration_1_0_3>().As<ISaveDataMigration>();
    builder.Add<Migration_1_0_7>().As<ISaveDataMigration>();
    builder.Add<Migration_1_1_1>().With(std::move(findProduct)).As<ISaveDataMigration>();
    builder.Add<Migration_1_2_0>().As<ISaveDataMigration>();
    builder.Add<PersistenceManager>().As<IApplicationFocusable>();
}

} // namespace KV
