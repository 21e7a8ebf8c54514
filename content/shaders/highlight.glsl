// Light that swells in a round picture: its colours glow, and its rim shines.
uniform vec4 _WaveColor;

vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    vec3 wave = _WaveColor.rgb / (1.0 + _WaveColor.rgb);  // however strong, the colour shows
    float rim = smoothstep(0.34, 0.47, distance(spot, vec2(0.5)));
    return vec4(mix(min(c.rgb * (1.0 + 0.45 * wave), c.a), vec3(c.a), wave * (0.1 + 0.9 * rim)), c.a);
}
