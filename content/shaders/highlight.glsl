// Light that swells over the picture, brightest at its upper left.
uniform vec4 _WaveColor;

vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    float gloss = 0.35 + 0.65 * smoothstep(1.3, 0.2, distance(spot, vec2(0.3, 0.75)));
    vec3 wave = 0.6 * _WaveColor.rgb / (1.0 + _WaveColor.rgb);  // however strong, the colour shows
    return vec4(c.rgb + (c.a - c.rgb) * wave * gloss, c.a);
}
