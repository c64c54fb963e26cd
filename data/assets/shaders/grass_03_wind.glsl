// Grass that sways, more at its tips than at its foot.
//vertex
void move_vertex(inout vec3 position, inout vec3 normal, vec4 r0, vec4 r1, vec4 r2) {
    float phase = eye.w * 1.9 + r0.w * 0.45 + r2.w * 0.35;
    float high = position.y * position.y;
    position.x += (sin(phase) + 0.4 * sin(phase * 2.3 + position.z * 3.0)) * 0.05 * high;
    position.z += cos(phase * 0.8) * 0.03 * high;
}
