#include "engine/audio/SoundEvent.h"

#include "engine/core/Encoding.h"
#include "engine/core/Errors.h"
#include "engine/data/Json.h"

#include <algorithm>
#include <cstring>

namespace Engine
{

namespace
{

/// What stands in the first line of a built file. The samples of all variations follow.
struct Header
{
    SoundSettings Settings;
    std::vector<int> Counts;

    BOOST_DESCRIBE_CLASS(Header, (), (Settings, Counts), (), ())
};

} // namespace

SoundClip::SoundClip(std::span<const std::int16_t> samples, bool isLoop) : padded(samples.size() + 3)
{
    std::ranges::copy(samples, padded.begin() + 1);
    if (!isLoop || samples.empty()) return;
    padded.front() = samples.back();
    padded.end()[-2] = samples.front();
    padded.end()[-1] = samples[samples.size() > 1];
}

std::shared_ptr<SoundEvent> SoundEvent::FromFile(std::string name, std::string_view content)
{
    const std::size_t line = content.find('\n');
    if (line == std::string_view::npos) throw InvalidDataError("This is no built sound.");
    const Header header = ReadJson<Header>(content.substr(0, line), Json::Plain);
    content.remove_prefix(line + 1);

    auto event = std::make_shared<SoundEvent>(std::move(name));
    event->Settings = header.Settings;
    for (const int count : header.Counts)
    {
        const std::size_t size = static_cast<std::size_t>(count) * sizeof(std::int16_t);
        if (count < 0 || size > content.size()) throw InvalidDataError("The built sound ends too early.");
        std::vector<std::int16_t> samples(static_cast<std::size_t>(count));
        std::memcpy(samples.data(), content.data(), size);
        content.remove_prefix(size);
        event->Variations.push_back(std::make_shared<SoundClip>(samples, header.Settings.Loop));
    }
    return event;
}

std::string SoundEvent::ToFile() const
{
    Header header{.Settings = Settings};
    std::string samples;
    for (const auto& clip : Variations)
    {
        header.Counts.push_back(clip->Count());
        samples += BytesOf(std::span(clip->Samples(), static_cast<std::size_t>(clip->Count())));
    }
    return WriteJson(header, Json::Plain) + "\n" + samples;
}

} // namespace Engine
