// Slanted stripes of light on the letters of a title. The two offsets move those on the face and on the outline.
uniform vec2 _FaceTex, _OutlineTex;

vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    bool face = c.g > 0.6 * c.a;
    vec2 p = at * 0.4 + (face ? _FaceTex : _OutlineTex);
    float stripe = smoothstep(0.8, 1.0, sin(6.2832 * (p.x - 0.5 * p.y)));
    return vec4(c.rgb + (c.a - c.rgb) * stripe * (face ? 0.7 : 0.15), c.a);
}
