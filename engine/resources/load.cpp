#include "engine/resources/load.h"

#include "base/log.h"
#include "engine/resources/packaged.h"
#include "engine/resources/pixels.h"

#include <map>
#include <mutex>
#include <unordered_map>

namespace resources_detail {

namespace {
std::mutex g_lock;
std::map<std::type_index, std::unordered_map<std::string, std::shared_ptr<Entry>>> g_entries;
}  // namespace

std::shared_ptr<Entry> request(std::type_index type, const std::string& path, Read read, bool now, int priority) {
    std::lock_guard hold(g_lock);
    auto& entry = g_entries[type][path];
    // An entry that is there is returned as it is, so a later request's priority has no effect.
    if (entry) return entry;
    entry = std::make_shared<Entry>();
    entry->path = path;
    entry->read = read;
    // With now the job is not queued: the caller's Loading::get() finishes it after g_lock is
    // released.
    if (!now) start_job(JobPtr(entry), priority);
    return entry;
}

void forget(std::type_index type, const std::string& path) {
    std::lock_guard hold(g_lock);
    g_entries[type].erase(path);
}

std::shared_ptr<const void> read_packaged(const std::string& path,
                                          std::shared_ptr<const void> (*parse)(std::string_view, const std::string&, std::string&),
                                          std::shared_ptr<const void> (*stand_in)(const std::string&)) {
    std::string error = "missing";
    if (const auto bytes = packaged().read(path)) {
        error.clear();
        if (auto object = parse(*bytes, path, error)) return object;
    }
    log_warning("[data] %s: %s", path.c_str(), error.c_str());
    return stand_in(path);
}

}  // namespace resources_detail

void forget_stand_ins(const std::vector<std::string>& paths) {
    using namespace resources_detail;
    std::lock_guard hold(g_lock);
    // One path may be cached under several types. Real objects would be erased as well, so the
    // caller passes only paths that had no file before.
    for (auto& [type, entries] : g_entries)
        for (const std::string& path : paths) entries.erase(path);
}

std::shared_ptr<const Model> ResourceKind<Model>::read(std::string_view bytes, const std::string& path, std::string& error) {
    ModelResult result = read_glb(bytes, path);
    error = result.error;
    return error.empty() ? result.model : nullptr;
}

std::shared_ptr<const Model> ResourceKind<Model>::stand_in(const std::string& path) {
    auto model = std::make_shared<Model>();
    model->path = path;
    model->stand_in = true;
    auto box = std::make_shared<MeshData>(box_mesh(Vec3(1)));
    // Half the height of 1, so that a box centred on the origin stands on the ground, from y 0 to
    // 1.
    for (Vec3& p : box->positions) p.y += 0.5f;
    Material look;
    look.color = Color::hex(0xc08fc0);
    box->materials = {look};
    box->surfaces = {{0, static_cast<uint32_t>(box->indices.size()), 0}};
    box->finish();
    ModelPart part;
    part.name = "stand_in";
    part.mesh = box;
    model->parts = {part};
    return model;
}

std::shared_ptr<const Image> ResourceKind<Image>::read(std::string_view bytes, const std::string& path, std::string& error) {
    auto image = read_image(bytes, error);
    return image ? with_pixels_to_go(std::move(image), path) : nullptr;
}

std::shared_ptr<const Image> ResourceKind<Image>::stand_in(const std::string&) {
    auto image = std::make_shared<Image>();
    image->width = image->height = 8;
    for (int i = 0; i < 64; ++i) {
        // Adding the row shifts every other line by one: pixel 7 ends the first row with 200 and
        // pixel 8 starts the next with 200 too. With i alone, a width of 8 would give stripes.
        const uint8_t v = (i / 8 + i) % 2 ? 200 : 140;
        image->rgba.insert(image->rgba.end(), {v, static_cast<uint8_t>(v / 2), v, 255});
    }
    return image;
}

std::shared_ptr<const std::string> ResourceKind<std::string>::read(std::string_view bytes, const std::string&, std::string&) {
    return std::make_shared<std::string>(bytes);
}
std::shared_ptr<const std::string> ResourceKind<std::string>::stand_in(const std::string&) { return std::make_shared<std::string>(); }
