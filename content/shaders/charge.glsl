// From the picture's own colours to a white-hot glow.
uniform float _ColorStrength;

vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    return vec4(mix(c.rgb, vec3(1.0, 0.97, 0.85) * c.a, clamp(_ColorStrength, 0.0, 1.0) * 0.85), c.a);
}
