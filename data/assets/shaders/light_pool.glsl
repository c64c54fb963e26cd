// Lamplight on the ground: it pales as the sun comes up, and lamps that stand together share what one of them throws.
//vertex
flat out float v_share;
void move_vertex(inout vec3 position, inout vec3 normal, vec4 row0, vec4 row1, vec4 row2) {
    float lamps = 0.0;
    for (int i = 0; i < 8; ++i) {
        float away = distance(lamp_places[i].xz, vec2(row0.w, row2.w)) / length(row0.xyz);
        if (lamp_ways[i].xyz == vec3(0.0)) lamps += max(1.0 - away, 0.0) * min(lamp_lights[i].r, 1.0);
    }
    v_share = 1.0 / max(lamps, 1.0);
}
//fragment
flat in float v_share;
void paint(inout vec4 texel) {
    texel = texture(u_texture, v_uv);
    texel.a *= v_share * (1.0 - 0.92 * smoothstep(0.25, 0.7, sun_light.g));
}
