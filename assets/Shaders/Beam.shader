// A line that shines: brightest in its middle, and lost at its far end.
#pragma color _BaseColor #ffffff
#pragma blend add
#pragma depth read

vec4 Surface(Fragment f)
{
    float side = abs(2.0 * f.Coordinates.y - 1.0), left = 1.0 - f.Coordinates.x;
    return vec4(_BaseColor.rgb * f.Color.rgb * (1.0 - side * side) * (1.0 - side * side) * left * left, 1.0);
}
