// A ring of light that runs outwards from a place in the world, three times while the timer goes from 0 to 1.
uniform vec3 _StartPosition;
uniform float _HintThickness;  // units
uniform float _Timer;

vec4 Shade() {
    vec4 c = Dye(texture(picture, uv));
    float reach = 4.0 * fract(_Timer * 3.0);
    float ring = 1.0 - smoothstep(0.0, max(_HintThickness, 0.01) * 0.5, abs(distance(at, _StartPosition.xy) - reach));
    return vec4(c.rgb + (c.a - c.rgb) * 0.5 * ring * smoothstep(4.0, 2.5, reach), c.a);
}
