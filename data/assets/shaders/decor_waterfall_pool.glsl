// The pool below a fall: small ripples that come from its middle, and foam along its rim.
//fragment
uniform vec4 color_shallow, color_deep, foam_color, alpha;
void paint(inout vec4 texel) {
    vec2 p = (v_uv - 0.5) * 2.0;
    float t = eye.w, out_ = length(p);
    vec3 a = texture(u_texture, v_uv * 0.8 + vec2(t * 0.021, t * 0.013)).rgb;
    vec3 b = texture(u_texture, v_uv * 0.6 - vec2(t * 0.017, -t * 0.019)).rgb;
    float ring = sin(out_ * 17.0 - t * 4.5 + a.r * 4.0) * 0.5 + 0.5;
    vec4 water = mix(color_deep, color_shallow, clamp(0.25 + a.r * b.r + 0.35 * out_, 0.0, 1.0));
    water.rgb += vec3(0.5, 0.62, 0.62) * (a.g * b.g * 1.4 + 0.07 * ring);
    float foam = clamp(smoothstep(0.72, 1.05, out_) * 1.1 + (a.b - 0.75), 0.0, 1.0);
    water = mix(water, vec4(foam_color.rgb, 1.0), foam * foam_color.a);
    vec3 day = sun_light.rgb * to_sun.y + sky_light.rgb;
    texel.rgb = water.rgb * sqrt(day);
    texel.a = water.a * alpha.x;
}
