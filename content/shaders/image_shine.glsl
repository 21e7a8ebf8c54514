// A band of light for ImageShine. At the locations 1 and -1 it is just outside the picture, to the left and the right.
uniform float _ShineLocation, _ShineWidth, _ShineRotation, _ShineStrength;

vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    vec2 p = spot - 1.0;
    float reach = 1.0 + abs(_ShineRotation) + min(_ShineWidth, 0.5);
    float band = 1.0 - smoothstep(0.0, max(_ShineWidth, 0.001), abs(p.x + _ShineRotation * p.y + _ShineLocation * reach));
    return vec4(c.rgb + (c.a - c.rgb) * clamp(band * _ShineStrength, 0.0, 1.0), c.a);
}
