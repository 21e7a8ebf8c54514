// Heats a picture towards a bright yellow as the strength goes from 0 to 1.
uniform float _ColorStrength;

vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    return vec4(mix(c.rgb, vec3(1.0, 0.97, 0.7) * c.a, 0.75 * _ColorStrength), c.a);
}
