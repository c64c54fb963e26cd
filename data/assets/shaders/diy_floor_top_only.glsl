// A floor on the ground: only its top shows, raised by a hair so that neighbours never flicker. Its edge lies behind the
// foot of a wall on it.
//vertex
uniform vec4 yoff;
void move_vertex(inout vec3 position, inout vec3 normal, vec4 r0, vec4 r1, vec4 r2) {
    position.y += yoff.x / max(length(vec3(r0.y, r1.y, r2.y)), 0.0001);
    if (position.y < 0.1) position.xz *= 0.98;
    toward_eye = -0.02;
}
//fragment
void paint(inout vec4 texel) {
    if (v_normal.y < 0.5) discard;
#ifdef TEXTURED
    texel = texture(u_texture, v_uv);
#endif
}
