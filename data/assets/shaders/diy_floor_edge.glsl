// A floor of an upper story: the whole slab, its sides behind the foot of a wall on it, its outline as it is.
//vertex
uniform vec4 yoff, side_zoff;
void move_vertex(inout vec3 position, inout vec3 normal, vec4 r0, vec4 r1, vec4 r2) {
    if (normal.y > 0.5) position.y += yoff.x / max(length(vec3(r0.y, r1.y, r2.y)), 0.0001);
    bool below = normal.y < -0.5;
    if (!below && position.y < 0.1) position.xz *= 0.98;
    toward_eye = below ? side_zoff.x : -0.02;
}
//fragment
void paint(inout vec4 texel) {
#ifdef TEXTURED
    texel = texture(u_texture, v_uv);
#endif
}
