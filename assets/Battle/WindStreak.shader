// A streak that grows from its tail to its head, so that one sees where it flies.
#pragma blend alpha
#pragma cull none

vec4 Surface(Fragment f)
{
    float along = f.Coordinates.y; // 1 at the head
    float beside = abs(2.0 * f.Coordinates.x - 1.0);
    float inside = 1.0 - smoothstep(0.7, 1.0, beside / max(along, 0.05));
    return vec4(f.Color.rgb, f.Color.a * inside * along);
}
