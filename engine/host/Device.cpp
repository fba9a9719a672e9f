/*
 * Answers questions about the machine and passes a few wishes on to the desktop through SDL.
 * Clipboard, screen saver and browser are touched only when the display is a real window;
 * otherwise the object works from its own members. The id is settled at the first call and kept,
 * while the network is looked up anew at each call unless a value was set.
 */
#include "engine/host/Device.h"

#include "engine/core/Encoding.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/host/Display.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <ifaddrs.h>
#include <memory>
#include <net/if.h>

namespace Engine
{

namespace
{

constexpr std::size_t IdLength = 32;

bool IsId(std::string_view text)
{
    return text.size() == IdLength && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

bool IsWebAddress(std::string_view address)
{
    const auto startsWith = [&](std::string_view scheme) {
        return address.size() > scheme.size() && std::ranges::equal(
                                                     address.substr(0, scheme.size()), scheme, {},
                                                     [](char c) { return c | 0x20; }, [](char c) { return c | 0x20; });
    };
    return (startsWith("http://") || startsWith("https://")) &&
           std::ranges::none_of(address, [](unsigned char c) { return c <= ' ' || c == 0x7f; });
}

} // namespace

Device::Device(const Display& display, std::filesystem::path dataFolder)
    : display(display), dataFolder(std::move(dataFolder))
{}

std::string Device::ClipboardText() const
{
    if (display.What() != Display::Kind::Window) return clipboard;
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void Device::SetClipboardText(const std::string& text)
{
    clipboard = text;
    if (display.What() == Display::Kind::Window) SDL_SetClipboardText(text.c_str());
}

void Device::KeepAwake(bool value)
{
    if (display.What() != Display::Kind::Window) return;
    value ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

const std::string& Device::Id()
{
    if (!id.empty()) return id;
    const std::filesystem::path file = dataFolder / "DeviceId";
    id = ReadFile(file).value_or("");
    if (IsId(id)) return id;
    if (!id.empty()) Log::Warning("The device's id was damaged, and a new one was made.");
    // The new id must itself pass IsId, or the next run would call it damaged. It is set before
    // the file is written, so a failed write still leaves an id for this run.
    id = NewSecret().substr(0, IdLength);
    LogErrors([&] { WriteFile(file, id); });
    return id;
}

bool Device::HasNetwork() const
{
    if (hasNetwork) return *hasNetwork;
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return true; // no reason to keep the player from trying
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> list(first, freeifaddrs);
    for (const ifaddrs* entry = first; entry; entry = entry->ifa_next)
    {
        const bool isUp = (entry->ifa_flags & IFF_UP) && (entry->ifa_flags & IFF_RUNNING);
        const bool hasAddress =
            entry->ifa_addr && (entry->ifa_addr->sa_family == AF_INET || entry->ifa_addr->sa_family == AF_INET6);
        // Loopback is up even on a machine without any connection, so it doesn't count.
        if (isUp && hasAddress && !(entry->ifa_flags & IFF_LOOPBACK)) return true;
    }
    return false;
}

std::string Device::Language() const
{
    // The list is one block that ends with an entry without a language, so a single SDL_free is
    // enough and an empty list gives "en".
    const std::unique_ptr<SDL_Locale, decltype(&SDL_free)> locales(SDL_GetPreferredLocales(), SDL_free);
    return locales && locales->language ? locales->language : "en";
}

bool Device::OpenLink(const std::string& address)
{
    if (!IsWebAddress(address)) return false;
    LinkOpened.Raise(address);
    return display.What() != Display::Kind::Window || SDL_OpenURL(address.c_str()) == 0;
}

} // namespace Engine
