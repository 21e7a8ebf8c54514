// Lit by its group: from everywhere, by two lights that fall where the mask is red and green, and dimmed by fog.
uniform vec4 _ambient, _redChannel, _greenChannel, _fog;
uniform sampler2D _lightmask;

vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    vec4 mask = texture(_lightmask, spot);
    vec3 lit = _ambient.rgb + mask.r * _redChannel.a * _redChannel.rgb + mask.g * _greenChannel.a * _greenChannel.rgb;
    return vec4(mix(c.rgb * lit, _fog.rgb * c.a, _fog.a), c.a);
}
