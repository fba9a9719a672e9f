#pragma once

#include "engine/data/Localization.h"
#include "engine/host/Application.h"
#include "tools/start/TakePicture.h"

#include <filesystem>
#include <fmt/format.h>

namespace KV
{

/// Takes pictures of one moment as players with other phones and languages see it. Each of them gets a folder.
class Album
{
public:
    explicit Album(std::filesystem::path folder) : folder(std::move(folder)) {}

    /// Between two frames.
    void Save(const std::string& title) const
    {
        Display& display = Application::Current().Display();
        const Phone own{display.Width(), display.Height(), Application::Current().Device().SafeMargins};
        const std::string ownLanguage = Localization::Find()->Selected().Code;
        for (const Phone& phone : {Phone{540, 1200, {0, 24, 0, 48}}, Phone{540, 960, {}}, Phone{960, 1280, {}}})
            for (const char* language : {"en", "de"})
            {
                Show(phone, language);
                TakePicture().Save(folder / fmt::format("{}x{}-{}", phone.Width, phone.Height, language) /
                                   (title + ".png"));
            }
        Show(own, ownLanguage);
    }

private:
    struct Phone
    {
        int Width, Height;
        Device::Margins Notches;
    };

    static void Show(const Phone& phone, const std::string& language)
    {
        Application& application = Application::Current();
        application.Display().Resize(phone.Width, phone.Height);
        application.Device().SafeMargins = phone.Notches;
        Localization::Find()->Select(language);
        for (int i = 0; i < 2; i++) // texts, their layout, and what follows that
            application.Redraw();
    }

    std::filesystem::path folder;
};

} // namespace KV
