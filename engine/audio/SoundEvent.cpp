#include "engine/audio/SoundEvent.h"

#include "engine/core/Encoding.h"
#include "engine/core/Errors.h"
#include "engine/data/Json.h"

#include <cstring>

namespace Engine
{

namespace
{

/// What stands in the first line of a built file. The samples of all variations follow.
struct Header
{
    SoundSettings Settings;
    int Channels = 1;
    std::vector<int> Counts; // of one channel

    BOOST_DESCRIBE_CLASS(Header, (), (Settings, Channels, Counts), (), ())
};

} // namespace

SoundClip::SoundClip(std::span<const std::int16_t> samples, bool isLoop, int channels)
    : count(static_cast<int>(samples.size()) / channels)
{
    padded.reserve(samples.size() + 3 * static_cast<std::size_t>(channels));
    for (int channel = 0; channel < channels; channel++)
    {
        const auto own = samples.subspan(static_cast<std::size_t>(channel * count), static_cast<std::size_t>(count));
        const bool goesOn = isLoop && count > 0;
        padded.push_back(goesOn ? own.back() : 0);
        padded.insert(padded.end(), own.begin(), own.end());
        padded.push_back(goesOn ? own.front() : 0);
        padded.push_back(goesOn ? own[count > 1] : 0);
    }
}

std::shared_ptr<SoundEvent> SoundEvent::FromFile(std::string name, std::string_view content)
{
    const std::size_t line = content.find('\n');
    if (line == std::string_view::npos) throw InvalidDataError("This is no built sound.");
    const Header header = ReadJson<Header>(content.substr(0, line), Json::Plain);
    content.remove_prefix(line + 1);
    if (header.Channels < 1 || header.Channels > 2) throw InvalidDataError("A sound has one or two channels.");

    auto event = std::make_shared<SoundEvent>(std::move(name));
    event->Settings = header.Settings;
    for (const int count : header.Counts)
    {
        std::vector<std::int16_t> samples;
        const std::size_t all = static_cast<std::size_t>(count) * static_cast<std::size_t>(header.Channels);
        const std::size_t size = all * sizeof(std::int16_t);
        if (count < 0 || size > content.size()) throw InvalidDataError("The built sound ends too early.");
        samples.resize(all);
        if (size > 0) std::memcpy(samples.data(), content.data(), size);
        content.remove_prefix(size);
        event->Variations.push_back(std::make_shared<SoundClip>(samples, header.Settings.Loop, header.Channels));
    }
    return event;
}

std::string SoundEvent::ToFile() const
{
    Header header{.Settings = Settings};
    std::string samples;
    for (const auto& clip : Variations)
    {
        header.Channels = clip->Channels();
        header.Counts.push_back(clip->Count());
        for (int channel = 0; channel < clip->Channels(); channel++)
            samples += BytesOf(
                std::span(channel == 0 ? clip->Left() : clip->Right(), static_cast<std::size_t>(clip->Count())));
    }
    return WriteJson(header, Json::Plain) + "\n" + samples;
}

} // namespace Engine
