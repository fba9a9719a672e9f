// What stands far away: the more air lies before it, the more it takes on the colour of the sky. Mist lies low.
//
// Air counts from _Begin metres on; _Sight metres of it leave half of a colour.
#pragma number _Begin 60
#pragma number _Sight 130
#pragma number _MistHeight 4
#pragma lit
uniform vec4 _AirColor;

vec4 Surface(Fragment f)
{
    // Sides without sun aren't dark from afar.
    vec3 light = vAmbient + _SunColor.rgb * max(dot(f.Normal, _SunDirection.xyz), 0.35);
    float away = max(distance(f.World, _Viewer.xyz) - _Begin, 0.0) / _Sight;
    float air = 1.0 - exp2(-away * (1.0 + exp2(-f.World.y / _MistHeight)));
    return vec4(mix(f.Color.rgb * light, _AirColor.rgb, air), 1.0);
}
