// A streak that grows from its tail to a round head, so that one sees where it flies.
#pragma blend alpha
#pragma cull none

vec4 Surface(Fragment f)
{
    float along = f.Coordinates.y; // 1 at the head
    float beside = abs(2.0 * f.Coordinates.x - 1.0);
    float beforeHead = clamp((1.0 - along) / 0.08, 0.0, 1.0);
    float width = along * sqrt(beforeHead * (2.0 - beforeHead));
    float inside = 1.0 - smoothstep(0.5, 1.0, beside / max(width, 0.02));
    float away = smoothstep(2.0, 6.0, distance(f.World, _Viewer.xyz)); // none flies into the player's eye
    return vec4(f.Color.rgb, f.Color.a * inside * along * away);
}
