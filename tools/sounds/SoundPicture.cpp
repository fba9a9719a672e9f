/*
 * Draws each side of a sound as a waveform above a spectrogram and stacks the sides. DrawSide goes
 * through 900 columns, each of which stands for an equal share of the sound, however long it is.
 * DrawWave shows the extremes within that share, and DrawSpectrum the frequencies around its
 * start. Rows count from the bottom up: the spectrum takes 0 to 359, the wave 360 to 519. The
 * lines are drawn last, over both.
 */
#include "tools/sounds/SoundPicture.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <complex>
#include <numbers>
#include <ranges>
#include <vector>

using namespace Engine;

namespace
{

constexpr int Width = 900, WaveHeight = 160, SpectrumHeight = 360;
constexpr float LowestHertz = 30, HighestHertz = 20'000;
constexpr float Quietest = -90; // decibels, drawn black

using Complex = std::complex<float>;

/// In place; the size is a power of two.
void Transform(std::span<Complex> values)
{
    // A fast Fourier transform: the even and the odd values are transformed on their own, then
    // joined. A single value is its own transform, which ends the recursion.
    const std::size_t count = values.size();
    if (count == 1) return;
    std::vector<Complex> even(count / 2), odd(count / 2);
    for (std::size_t i = 0; i < count / 2; i++)
    {
        even[i] = values[2 * i];
        odd[i] = values[2 * i + 1];
    }
    Transform(even);
    Transform(odd);
    for (std::size_t i = 0; i < count / 2; i++)
    {
        // The factor for the upper half is the same with the opposite sign, so one product serves
        // two results.
        const Complex turned = std::polar(1.f, -2 * std::numbers::pi_v<float> * i / count) * odd[i];
        values[i] = even[i] + turned;
        values[i + count / 2] = even[i] - turned;
    }
}

/// The strength of all frequencies around one moment, in decibels. Short sounds are looked at more closely.
std::vector<float> SpectrumAt(std::span<const float> samples, std::ptrdiff_t middle)
{
    // An eighth of the sound, rounded down to a power of two: 10,000 samples give 1250 and so
    // 1024. Both limits are powers of two as well, as Transform needs.
    const int size = static_cast<int>(std::clamp<std::size_t>(std::bit_floor(samples.size() / 8), 512, 4096));
    std::vector<Complex> window(size);
    for (int i = 0; i < size; i++)
    {
        const std::ptrdiff_t at = middle + i - size / 2;
        // What lies before the start or after the end stays zero.
        if (at < 0 || at >= std::ssize(samples)) continue;
        // A Hann window fades both ends out. Hard edges would smear each tone over many
        // frequencies.
        const float weight = 0.5f - 0.5f * std::cos(2 * std::numbers::pi_v<float> * i / size);
        window[i] = samples[at] * weight;
    }
    Transform(window);
    std::vector<float> strengths(size / 2);
    // A full sine reaches a quarter of the size under this window, so it comes out at about 0 dB.
    // The small addend keeps silence at -120 dB, where the logarithm of zero would be infinite.
    // The upper half is left out, as it only mirrors the lower one for real samples.
    for (int i = 0; i < size / 2; i++)
        strengths[i] = 20 * std::log10(std::abs(window[i]) / (size / 4) + 1e-6f);
    return strengths;
}

Color32 ColorOf(float decibels)
{
    constexpr std::array<Vec3, 5> colors{Vec3(0, 0, 0), Vec3(60, 10, 110), Vec3(200, 40, 80), Vec3(250, 160, 30),
                                         Vec3(255, 255, 220)};
    // -45 dB is half of the way and gives place 2, the third colour. The limit of 0.999 keeps the
    // place below 4, so that there is always a next colour to blend with.
    const float place = std::clamp(1 - decibels / Quietest, 0.f, 0.999f) * (colors.size() - 1);
    const int from = static_cast<int>(place);
    const Vec3 color = Lerp(colors[from], colors[from + 1], place - static_cast<float>(from));
    return {static_cast<std::uint8_t>(color.x), static_cast<std::uint8_t>(color.y), static_cast<std::uint8_t>(color.z),
            255};
}

void DrawWave(Picture& picture, std::span<const float> samples, int column)
{
    // A share ends where the next one starts, so no sample is lost or drawn twice. With fewer than
    // 900 samples some shares are empty, and these show the line of silence.
    const std::size_t from = samples.size() * column / Width, to = samples.size() * (column + 1) / Width;
    float lowest = 0, highest = 0;
    for (const float sample : samples.subspan(from, to - from))
    {
        lowest = std::min(lowest, sample);
        highest = std::max(highest, sample);
    }
    const auto rowOf = [](float sample) {
        // -1 lands in row 360, silence in 439 and 1 in 519.
        return SpectrumHeight + static_cast<int>((std::clamp(sample, -1.f, 1.f) + 1) / 2 * (WaveHeight - 1));
    };
    for (int row = rowOf(lowest); row <= rowOf(highest); row++)
        picture.At(column, row) = {120, 220, 140, 255};
}

void DrawSpectrum(Picture& picture, std::span<const float> samples, int sampleRate, int column)
{
    const std::vector<float> strengths = SpectrumAt(samples, std::ssize(samples) * column / Width);
    for (int row = 0; row < SpectrumHeight; row++)
    {
        // The scale is logarithmic: row 0 is 30 Hz, row 180 about 775 Hz. The result is an index
        // into the strengths, which reach up to half the sample rate. That rate must be above some
        // 39,300 Hz, or the top row would lie beyond them.
        const auto placeOf = [&](int at) {
            const float hertz =
                LowestHertz * std::pow(HighestHertz / LowestHertz, static_cast<float>(at) / SpectrumHeight);
            return static_cast<std::size_t>(2 * hertz * strengths.size() / sampleRate);
        };
        // Low rows are narrower than one strength and still need one to show. High rows cover
        // several, and the strongest of them counts.
        const std::size_t from = placeOf(row), to = std::max(from + 1, placeOf(row + 1));
        picture.At(column, row) =
            ColorOf(*std::max_element(&strengths[from], &strengths[std::min(to, strengths.size())]));
    }
}

void DrawLines(Picture& picture, float seconds)
{
    constexpr Color32 line{110, 110, 120, 255};
    for (const float hertz : {100.f, 1000.f, 10'000.f})
    {
        // The inverse of the scale in DrawSpectrum, so both must change together. 1000 Hz falls
        // into row 194.
        const int row =
            static_cast<int>(SpectrumHeight * std::log(hertz / LowestHertz) / std::log(HighestHertz / LowestHertz));
        for (int column = 0; column < Width; column += 4)
            picture.At(column, row) = line;
    }
    const float step = seconds > 3 ? 1 : 0.1f;
    // Stops before the end of the sound, which keeps the column inside the picture.
    for (int mark = 1; static_cast<float>(mark) * step < seconds; mark++)
        for (int row = 0; row < picture.Height(); row += 4)
            picture.At(static_cast<int>(static_cast<float>(mark) * step / seconds * Width), row) = line;
}

Picture DrawSide(std::span<const float> samples, int sampleRate)
{
    Picture picture(Width, WaveHeight + SpectrumHeight, {0, 0, 0, 255});
    for (int column = 0; column < Width; column++)
    {
        DrawWave(picture, samples, column);
        DrawSpectrum(picture, samples, sampleRate, column);
    }
    DrawLines(picture, static_cast<float>(samples.size()) / static_cast<float>(sampleRate));
    return picture;
}

} // namespace

Picture DrawSound(const std::vector<std::vector<float>>& sides, int sampleRate)
{
    std::vector<Picture> pictures;
    for (const std::vector<float>& side : std::views::reverse(sides)) // from the bottom up
        pictures.push_back(DrawSide(side, sampleRate));
    return Arrange(pictures, 1);
}
