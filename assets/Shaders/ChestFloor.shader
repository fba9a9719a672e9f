// A floor under one lamp: farther away it is lost in the dark.
#pragma color _Dark #0b0807
#pragma vector _Lamp 0 0 0 6
#pragma lit

vec4 Surface(Fragment f)
{
    float away = min(distance(f.World, _Lamp.xyz) / _Lamp.w, 1.0);
    float light = (1.0 - away * away) * (1.0 - away * away);
    return vec4(mix(_Dark.rgb, Lit(f, f.Color, 0.0, 0.0).rgb, light), 1.0);
}
