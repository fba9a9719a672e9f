#pragma once

#include "engine/core/Event.h"

#include <filesystem>
#include <optional>
#include <string>

namespace Engine
{

class Display;

/// Facts and services of the device that the program runs on. Without a real window, nothing of it reaches the desktop:
/// the clipboard is the program's own, and links only tell LinkOpened.
class Device
{
public:
    Device(const Display& display, std::filesystem::path dataFolder);

    std::string ClipboardText() const;
    void SetClipboardText(const std::string& text);

    /// Keeps the screen from going dark while nobody touches it.
    void KeepAwake(bool value);

    /// Random, made once for this installation; it survives the preferences. Where it can't be stored, an error is
    /// logged and it is good for this run.
    const std::string& Id();

    /// Whether any network is up; that doesn't tell whether a server can be reached. Tests set it.
    bool HasNetwork() const;

    void SetHasNetwork(std::optional<bool> value) { hasNetwork = value; }

    /// The user's language, such as "de".
    std::string Language() const;

    /// Shows a page in the browser. False for anything but an http or https address.
    bool OpenLink(const std::string& address);
    Event<std::string> LinkOpened;

    /// Pixels at each edge of the display that notches and round corners cover, and the height of a keyboard on the
    /// screen. Zero on a desktop; tests set them.
    struct Margins
    {
        float Left = 0, Bottom = 0, Right = 0, Top = 0;
    };

    Margins SafeMargins;
    float KeyboardHeight = 0;

private:
    const Display& display;
    std::filesystem::path dataFolder;
    std::string id, clipboard;
    std::optional<bool> hasNetwork;
};

} // namespace Engine
