/*
 * Gives equal materials one shared object. share_material() hashes a material, compares it in full
 * with the living ones of the same hash, and makes a new object only if none matches. The table
 * holds weak pointers, so a material lives as long as somebody outside uses it.
 */
#include "engine/render/material_table.h"

#include <unordered_map>

static size_t mix(size_t h, size_t v) { return (h ^ v) * 0x9E3779B97F4A7C15ull + (h >> 29); }
static size_t mix_number(size_t h, float v) { return mix(h, std::hash<float>()(v)); }

// Takes in only some of the fields. That is enough as long as equal materials hash alike; those
// that differ and still collide are told apart by the full comparison in share_material().
static size_t hash_material(const Material& m) {
    size_t h = std::hash<std::string>()(m.texture);
    h = mix(h, std::hash<std::string>()(m.normal_map));
    h = mix(h, reinterpret_cast<size_t>(m.image.get()));
    for (float v : {m.color.r, m.color.g, m.color.b, m.color.a, m.emission.r, m.emission_energy, m.roughness, m.texture_scale.x})
        h = mix_number(h, v);
    for (const auto& [name, value] : m.parameters) h = mix_number(mix(h, name.hash), value.x + value.y * 3 + value.z * 7 + value.w * 13);
    return mix(h, m.shader.hash + static_cast<size_t>(m.priority) * 64 + static_cast<size_t>(m.blend));
}

MaterialPtr share_material(const Material& material) {
    static std::unordered_multimap<size_t, std::weak_ptr<const SharedMaterial>> table;
    static uint32_t last = 0;
    const size_t hash = hash_material(material);
    const auto [from, to] = table.equal_range(hash);
    for (auto it = from; it != to;) {
        // Locked before it is compared, so it can't die in between. Dead entries met on the way
        // are erased.
        const MaterialPtr known = it->second.lock();
        if (!known) {
            it = table.erase(it);
            continue;
        }
        if (known->value == material) return known;
        ++it;
    }
    auto made = std::make_shared<const SharedMaterial>(SharedMaterial{material, ++last});
    table.emplace(hash, made);
    // Clears out dead entries under hashes that nobody asks for again. The new one survives, since
    // `made` still holds it.
    if (last % 1024 == 0) std::erase_if(table, [](const auto& entry) { return entry.second.expired(); });
    return made;
}

const MaterialPtr& plain_material() {
    // Held for the whole run, so references into its value stay valid.
    static const MaterialPtr plain = share_material(Material{});
    return plain;
}
