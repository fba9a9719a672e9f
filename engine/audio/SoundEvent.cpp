/*
 * Cuts sound clips into packed pieces of fixed length and moves them to and from built files. A
 * file is one line of JSON, then the raw pieces of each variation in the order of the header's
 * counts. Reading walks a single view over the content: each clip takes its bytes off the front,
 * so the next one starts where it ended.
 */
#include "engine/audio/SoundEvent.h"

#include "engine/core/Encoding.h"
#include "engine/core/Errors.h"
#include "engine/data/Json.h"

#include <cstring>

namespace Engine
{

namespace
{

/// What stands in the first line of a built file. The packed samples of all variations follow.
struct Header
{
    SoundSettings Settings;
    int Channels = 1;
    std::vector<int> Counts; // of one channel

    BOOST_DESCRIBE_CLASS(Header, (), (Settings, Channels, Counts), (), ())
};

} // namespace

SoundClip::SoundClip(std::span<const std::int16_t> samples, bool isLoop, int channels)
    : count(static_cast<int>(samples.size()) / channels), channels(channels)
{
    for (int channel = 0; channel < channels; channel++)
        for (int piece = 0; piece < PieceCount(); piece++)
        {
            Piece own{};
            for (int i = 0; i < PackedSamples::Count; i++)
            {
                const int at = piece * PieceLength + i - 1;
                // Neighbouring pieces overlap by three samples. In a loop, index -1 wraps to count
                // - 1 and index count to 0; otherwise whatever lies outside the clip stays zero.
                if (isLoop || (at >= 0 && at < count)) own[i] = samples[channel * count + (at + count) % count];
            }
            pieces.emplace_back(own);
        }
}

SoundClip::SoundClip(int count, int channels, std::string_view& file) : count(count), channels(channels)
{
    // The size is checked before anything is allocated, so a huge count in the header throws
    // instead of reserving memory.
    const std::size_t all = count < 0 ? 0 : static_cast<std::size_t>(PieceCount()) * static_cast<std::size_t>(channels);
    const std::size_t size = all * sizeof(PackedSamples);
    if (count < 0 || size > file.size()) throw InvalidDataError("The built sound ends too early.");
    pieces.resize(all);
    // The bytes are taken as they lie in memory, so a change to the fields of PackedSamples makes
    // built files unreadable.
    if (size > 0) std::memcpy(pieces.data(), file.data(), size);
    file.remove_prefix(size);
}

std::string_view SoundClip::Packed() const
{
    return BytesOf(std::span(pieces));
}

void SoundClip::Unpack(int channel, int piece, Piece& samples) const
{
    pieces[static_cast<std::size_t>(channel * PieceCount() + piece)].Unpack(samples);
}

std::vector<std::int16_t> SoundClip::Samples(int channel) const
{
    std::vector<std::int16_t> samples;
    for (int piece = 0; piece < PieceCount(); piece++)
    {
        Piece unpacked;
        Unpack(channel, piece, unpacked);
        // Leaves out the one sample before and the two after, which belong to the neighbours.
        samples.insert(samples.end(), unpacked.begin() + 1, unpacked.end() - 2);
    }
    // Cuts the filling of the last piece: 2000 samples take two pieces, which give 2058.
    samples.resize(static_cast<std::size_t>(count));
    return samples;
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
        event->Variations.push_back(std::make_shared<SoundClip>(count, header.Channels, content));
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
        samples += clip->Packed();
    }
    // The header has to stay on one line, since FromFile splits at the first line break.
    return WriteJson(header, Json::Plain) + "\n" + samples;
}

} // namespace Engine
