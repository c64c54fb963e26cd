// Every second wall lies a hair deeper and ends a hair sooner, so that coplanar neighbours never flicker.
//vertex
uniform vec4 zoff, half_len;
void move_vertex(inout vec3 position, inout vec3 normal, vec4 r0, vec4 r1, vec4 r2) {
    float size = max(length(vec3(r0.x, r1.x, r2.x)), 0.0001);
    position.x -= sign(position.x) * step(half_len.x * 0.999, abs(position.x)) * zoff.x / size;
    toward_eye = -zoff.x;
}
//fragment
void paint(inout vec4 texel) {
#ifdef TEXTURED
    texel = texture(u_texture, v_uv);
#endif
}
