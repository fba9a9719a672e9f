/*
 * Turns the coverage of a glyph into a small field of signed distances. `Of` lays the shape into a
 * finer grid with a margin and fills two grids of squared distances, to the shape and to what is
 * around it. `SpreadDistances` completes both, along columns and then rows, and the averaged
 * difference of their roots becomes one byte per pixel.
 */
#include "engine/ui/internal/DistanceField.h"

#include <algorithm>
#include <cmath>

namespace Engine
{

namespace
{

constexpr float Far = 1e20f;

/// Squared distances along one line: the lower envelope of the parabolas that stand on its points, after Felzenszwalb
/// and Huttenlocher.
class LinePass
{
public:
    // `halves` saves `Meeting` a division; its index 0 stays unused, as two parabolas never share
    // a place.
    explicit LinePass(int longest) : heights(longest), starts(longest + 1), halves(longest), middles(longest)
    {
        for (int i = 1; i < longest; i++)
            halves[i] = 0.5f / static_cast<float>(i);
    }

    void Run(float* first, int count, int stride)
    {
        int last = -1;
        for (int i = 0; i < count; i++)
        {
            heights[i] = first[i * stride];
            if (heights[i] >= Far) continue; // too high to be seen from below
            if (last < 0)
            {
                middles[last = 0] = i;
                starts[0] = -Far;
                starts[1] = Far;
                continue;
            }
            float meeting = Meeting(i, middles[last]);
            // The new parabola hides the last one entirely if it goes below it before that one's
            // stretch begins. `starts[0]` is -Far, so the first ends the loop at the latest.
            while (meeting <= starts[last])
                meeting = Meeting(i, middles[--last]);
            middles[++last] = i;
            starts[last] = meeting;
            starts[last + 1] = Far;
        }
        // A line without points stays Far; the pass in the other direction can still fill it.
        if (last < 0) return;
        for (int i = 0, at = 0; i < count; i++)
        {
            while (starts[at + 1] < static_cast<float>(i))
                at++;
            const auto away = static_cast<float>(i - middles[at]);
            // Heights 4 and 0 at places 0 and 1 meet at -1.5, so place 0 takes the second: 0 + 1 *
            // 1 = 1 instead of 4. `heights` is a copy, which lets the line be overwritten.
            first[i * stride] = heights[middles[at]] + away * away;
        }
    }

private:
    /// Where the parabola on i goes below the one on j, which stands before it.
    float Meeting(int i, int j) const
    {
        const auto a = static_cast<float>(i), b = static_cast<float>(j);
        return (heights[i] - heights[j]) * halves[i - j] + (a + b) / 2;
    }

    std::vector<float> heights, starts, halves; // the last one: 1 / 2i
    std::vector<int> middles;
};

// Squared distances add up by axis, so the rows can build on what the columns left.
void SpreadDistances(std::vector<float>& squares, IVec2 size)
{
    LinePass pass(std::max(size.x, size.y));
    for (int x = 0; x < size.x; x++)
        pass.Run(&squares[x], size.y, size.x);
    for (int y = 0; y < size.y; y++)
        pass.Run(&squares[y * size.x], size.x, 1);
}

} // namespace

IVec2 DistanceField::SizeFor(const FontFile::Coverage& shape)
{
    // Rounds up: 21 fine pixels give 11, and with 6 at both edges 23.
    return (shape.Size + IVec2(Detail - 1)) / Detail + IVec2(2 * Spread);
}

DistanceField DistanceField::Of(const FontFile::Coverage& shape)
{
    const IVec2 size = SizeFor(shape);
    const IVec2 fine = size * Detail;
    const auto count = static_cast<std::size_t>(fine.x * fine.y);
    std::vector<float> outside(count, Far), inside(count, 0);
    for (int y = 0; y < shape.Size.y; y++)
        for (int x = 0; x < shape.Size.x; x++)
        {
            const float covered = static_cast<float>(shape.Pixels[y * shape.Size.x + x]) / 255;
            const int at = (y + Spread * Detail) * fine.x + x + Spread * Detail;
            if (covered == 0) continue;
            const float away = 0.5f - covered; // of the edge that goes through the pixel
            // A pixel covered by a quarter lies 0.25 outside the edge and gets 0.0625 here and 0
            // in `inside`; at three quarters it is the other way round.
            outside[at] = covered == 1 ? 0 : std::max(away, 0.f) * std::max(away, 0.f);
            inside[at] = covered == 1 ? Far : std::min(away, 0.f) * std::min(away, 0.f);
        }
    SpreadDistances(outside, fine);
    SpreadDistances(inside, fine);

    DistanceField field{size, {}};
    field.Values.reserve(static_cast<std::size_t>(size.x * size.y));
    for (int y = 0; y < size.y; y++)
        for (int x = 0; x < size.x; x++)
        {
            float sum = 0;
            for (int i = 0; i < Detail * Detail; i++)
            {
                const int at = (y * Detail + i / Detail) * fine.x + x * Detail + i % Detail;
                sum += std::sqrt(inside[at]) - std::sqrt(outside[at]);
            }
            // Two of the divisors make the average, the third turns fine pixels into those of the
            // field.
            const float distance = sum / (Detail * Detail * Detail); // in pixels of the field
            // A distance of 3 gives 128 + 63.5, stored as 191. An empty shape leaves `outside` at
            // Far, which the clamp turns into 0.
            field.Values.push_back(static_cast<std::uint8_t>(std::clamp(128 + distance * 127 / Spread, 0.f, 255.f)));
        }
    return field;
}

Picture DistanceField::ToPicture() const
{
    Picture picture(Size.x, Size.y);
    for (int y = 0; y < Size.y; y++)
        for (int x = 0; x < Size.x; x++)
            picture.At(x, Size.y - 1 - y) = {255, 255, 255, Values[y * Size.x + x]};
    return picture;
}

} // namespace Engine
