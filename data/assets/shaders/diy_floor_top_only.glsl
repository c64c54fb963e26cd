// A floor on the ground: only its top shows, raised by a hair so that neighbours never flicker.
//vertex
uniform vec4 yoff;
void move_vertex(inout vec3 position, inout vec3 normal, vec4 r0, vec4 r1, vec4 r2) {
    position.y += yoff.x / max(length(vec3(r0.y, r1.y, r2.y)), 0.0001);
}
//fragment
void paint(inout vec4 texel) {
    if (v_normal.y < 0.5) discard;
#ifdef TEXTURED
    texel = texture(u_texture, v_uv);
#endif
}
