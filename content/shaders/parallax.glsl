// Slides a repeating picture sideways, as what is far away moves behind a window.
uniform float _ParallaxOffset;

vec4 Shade() { return Dye(texture(picture, uv - vec2(_ParallaxOffset * 0.3, 0.0))); }
