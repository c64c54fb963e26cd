// Something thick that simmers: slow swirls, and foam where it boils up.
//fragment
uniform vec4 color_deep, color_mid, color_foam;
void paint(inout vec4 texel) {
    float t = eye.w * 0.9;
    vec2 p = v_world.xz * 9.0;
    p += vec2(sin(p.y * 0.9 + t), cos(p.x * 0.8 - t * 0.8)) * 0.9;
    float swirl = sin(p.x + t * 0.7) * sin(p.y * 1.2 - t * 0.5) * 0.5 + 0.5;
    float boil = sin(p.x * 2.3 - t * 1.9) * sin(p.y * 2.1 + t * 1.6);
    texel = vec4(mix(mix(color_deep.rgb, color_mid.rgb, swirl), color_foam.rgb, smoothstep(0.45, 0.8, boil * swirl + swirl * 0.25)), 1.0);
}
