// The glow around what shines: drawn small, blurred on the way down and up again, and added to the picture.
uniform float _SelectiveBloomScatter;
uniform float _SelectiveBloomThreshold;
uniform float _SelectiveBloomSourceClamp;
uniform sampler2D _SelectiveBloomHighTexture;
uniform sampler2D _SelectiveBloomTexture;
uniform sampler2D _SelectiveBloomMask;
uniform vec4 _SelectiveBloomCompositeParams; // width and height of the mask, intensity

vec4 Blurred(vec2 coordinates)
{
    vec2 pixel = 1.0 / vec2(textureSize(_Source, 0));
    vec4 sum = texture(_Source, coordinates) * 2.0;
    for (int i = 0; i < 4; i++)
        sum += texture(_Source, coordinates + pixel * vec2(i < 2 ? -1.0 : 1.0, (i & 1) == 0 ? -1.0 : 1.0));
    return sum / 6.0;
}

// The depth of the large picture, so that walls hide what glows behind them.
#pragma pass 0
#pragma depth write
vec4 Pixel(vec2 coordinates)
{
#ifndef VERTEX
    gl_FragDepth = texture(_Source, coordinates).r;
#endif
    return vec4(0.0);
}

#pragma pass 1
vec4 Pixel(vec2 coordinates)
{
    vec3 light = min(Blurred(coordinates).rgb, vec3(_SelectiveBloomSourceClamp));
    float brightest = max(light.r, max(light.g, light.b));
    return vec4(light * (max(brightest - _SelectiveBloomThreshold, 0.0) / max(brightest, 1e-4)), 1.0);
}

#pragma pass 2
vec4 Pixel(vec2 coordinates)
{
    return vec4(Blurred(coordinates).rgb, 1.0);
}

#pragma pass 3
vec4 Pixel(vec2 coordinates)
{
    vec3 near = texture(_SelectiveBloomHighTexture, coordinates).rgb;
    return vec4(mix(near, Blurred(coordinates).rgb, _SelectiveBloomScatter), 1.0);
}

#pragma pass 4
#pragma blend add
#pragma vertices
void Vertex(int index, out vec4 position, out vec2 coordinates)
{
    ivec2 grid = ivec2(_SelectiveBloomCompositeParams.xy);
    int cell = index / 6, corner = index - cell * 6;
    ivec2 place = ivec2(cell - cell / grid.x * grid.x, cell / grid.x);
    bool isLit = false;
    for (int i = 0; i < 9; i++)
    {
        ivec2 near = clamp(place + ivec2(i - i / 3 * 3 - 1, i / 3 - 1), ivec2(0), grid - 1);
        isLit = isLit || dot(texelFetch(_SelectiveBloomMask, near, 0).rgb, vec3(1.0)) > 0.0;
    }
    ivec2 edge = ivec2(corner == 1 || corner == 2 || corner == 4 ? 1 : 0, corner == 2 || corner > 3 ? 1 : 0);
    coordinates = vec2(place + edge) / vec2(grid);
    position = isLit ? vec4(coordinates * 2.0 - 1.0, 0.0, 1.0) : vec4(2.0, 2.0, 2.0, 1.0);
}

vec4 Pixel(vec2 coordinates)
{
    return vec4(texture(_SelectiveBloomTexture, coordinates).rgb * _SelectiveBloomCompositeParams.z, 1.0);
}
