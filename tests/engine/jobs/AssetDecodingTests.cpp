/*
 * Checks that files with a costly decoder are loaded without finishing inside the call, while the
 * application goes on stepping. Small files in a temporary folder are loaded through references,
 * and loads of the same file must end in the same object. A decoder that throws gives a null asset
 * and a message through OnFault.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/data/DataTypes.h"
#include "engine/data/ResourceReference.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/jobs/RunOnWorker.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

struct Sound : Asset
{
    explicit Sound(std::string name = {}) : Asset(std::move(name)) {}

    std::size_t Length = 0;
    BOOST_DESCRIBE_CLASS(Sound, (Asset), (), (), ())
};

TEST(AssetDecoding, CostlyFilesAreDecodedBesideTheFrame)
{
    Application application;
    const TemporaryFolder folder;
    WriteFile(folder.Path() / "Sounds/Shot.wav", "bang");
    WriteFile(folder.Path() / "Sounds/Hit.wav", "");

    TypeRegistry types;
    RegisterDataTypes(types);
    Assets assets(types, {folder.Path()});
    assets.RunElsewhere = &RunOnWorker;
    assets.AddCostlyDecoder<Sound>(".wav", [](std::string name, const std::string& content) {
        if (content.empty()) throw InvalidDataError("There is no sound in it.");
        auto sound = std::make_shared<Sound>(std::move(name));
        sound->Length = content.size();
        return sound;
    });

    const ResourceReference<Sound> shot("Sounds/Shot");
    // The second load starts before the first has finished. Both must give one and the same Sound,
    // and so must the later blocking Load.
    const Task<std::shared_ptr<Sound>> first = shot.LoadAsync(), second = shot.LoadAsync();
    EXPECT_FALSE(first.IsDone());
    const std::shared_ptr<Sound> sound = application.Finish(first);
    EXPECT_EQ(sound->Length, 4u);
    EXPECT_EQ(sound->Name(), "Shot");
    EXPECT_EQ(application.Finish(second), sound);
    EXPECT_EQ(shot.Load(), sound);
    // A reference that names nothing has nothing to wait for, so its task is done at once.
    EXPECT_TRUE(ResourceReference<Sound>().LoadAsync().IsDone());

    // Hit.wav is empty, so the decoder throws. The task still finishes normally, and the reason
    // arrives only here.
    std::string fault;
    assets.OnFault = [&](const AssetFault& found) { fault = found.Message; };
    EXPECT_EQ(application.Finish(ResourceReference<Sound>("Sounds/Hit").LoadAsync()), nullptr);
    EXPECT_EQ(fault, "There is no sound in it.");
}

} // namespace
