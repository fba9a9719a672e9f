// An arc with a dark rim, to be seen against sky and ground alike. With dashes it is a thing of the past.
#pragma color _RimColor #10161e
#pragma number _Rim 0.35
#pragma number _Dashes 0
#pragma blend alpha
#pragma cull none

vec4 Surface(Fragment f)
{
    float beside = abs(2.0 * f.Coordinates.y - 1.0); // 0 in the middle, 1 at the edges
    float pixel = fwidth(beside);
    float rim = smoothstep(-pixel, pixel, beside + _Rim - 1.0) * clamp(1.6 - 2.0 * pixel, 0.0, 1.0);
    float gap = _Dashes > 0.0 ? step(0.6, fract(f.Coordinates.x * _Dashes)) : 0.0;
    return vec4(mix(f.Color.rgb, _RimColor.rgb, rim), f.Color.a * (1.0 - gap));
}
