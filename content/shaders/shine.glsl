// A band of light across the picture. A location of 1 is its left end, -1 its right.
uniform float _ShineLocation, _ShineWidth, _ShineRotation, _ShineStrength;

vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    vec2 p = spot * 2.0 - 1.0;
    float band = 1.0 - smoothstep(0.0, max(_ShineWidth, 0.001), abs(p.x + _ShineRotation * p.y + _ShineLocation));
    return vec4(c.rgb + (c.a - c.rgb) * clamp(band * _ShineStrength, 0.0, 1.0), c.a);
}
