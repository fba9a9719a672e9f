#pragma color _Rock #ffffff
#pragma texture _BaseMap white
#pragma light Lighting/Cave

vec4 Surface(Fragment f)
{
    return Lit(f, _Rock * f.Color * texture(_BaseMap, f.Coordinates), 0.0, 0.0);
}
