// Lamplight on the ground: it pales as the sun comes up.
//fragment
void paint(inout vec4 texel) {
    texel = texture(u_texture, v_uv);
    texel.a *= 1.0 - 0.92 * smoothstep(0.25, 0.7, sun_light.g);
}
