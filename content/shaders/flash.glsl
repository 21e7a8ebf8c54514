// Lights up at once and fades while the time goes from 0 to 1.
uniform float _time;

vec4 Shade() { return Dye(texture(picture, uv)) * sin(3.1416 * sqrt(clamp(_time, 0.0, 1.0))); }
