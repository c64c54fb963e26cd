/*
 * Brings pictures to the GPU in small steps, with something plain to show until they are there.
 * GpuTextures gives out an entry at once, white at first; upload_some() later passes loaded
 * pictures to take(), whose errand makes the texture, and show_sent() puts it into the entry.
 * GpuStack has jobs compute the sizes of each ground layer, and each bind() goes one step further
 * until the new stack replaces the shown one. GpuGround feeds one stack with colours and, where
 * the ground is detailed, another with normals. What the device can do is asked once and decides
 * sizes and filters throughout.
 */
#include "engine/render/gpu.h"

#include "base/log.h"
#include "base/time.h"
#include "engine/resources/pixels.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string_view>

// The first call needs a current context, and its answer holds for the rest of the run. A device
// without a name counts as hardware.
static bool software_device() {
    static const bool software = [] {
        const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
        const std::string_view device = name ? name : "";
        for (const char* known : {"llvmpipe", "softpipe", "SwiftShader", "Software"})
            if (device.find(known) != std::string_view::npos) return true;
        return false;
    }();
    return software;
}

bool drawn_in_software() {
    // To see without a GPU what those who have one see.
    static const bool as_gpu = std::getenv("TILLBROOK_AS_GPU") != nullptr;
    return software_device() && !as_gpu;
}

bool detailed_ground() {
#ifdef __EMSCRIPTEN__
    return false;  // a page is not told who draws it: it may be a processor or a phone
#else
    return !drawn_in_software();
#endif
}

static bool has_extension(std::string_view wanted) {
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLint i = 0; i < count; ++i) {
        const auto* name = reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, static_cast<GLuint>(i)));
        // Compares the end only, so that callers can leave out the prefix, such as GL_.
        if (name && std::string_view(name).ends_with(wanted)) return true;
    }
    return false;
}

bool drawn_like_window() {
    static const bool alike = [] {
        if (!drawn_in_software()) return false;
        GLint before = 0, alpha = 0;
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
        // The alpha bits asked for are those of the bound framebuffer, so the window's is bound
        // for a moment. The one before is put back, as the first call may come amid drawing into
        // another.
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glGetIntegerv(GL_ALPHA_BITS, &alpha);
        glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(before));
        return alpha == 8 && has_extension("EXT_texture_format_BGRA8888");
    }();
    return alike;
}

// What lies flat before the eye stays sharp. A processor would take seconds for it.
static void sharpen_from_the_side(GLenum target) {
    constexpr GLenum MAX_ANISOTROPY = 0x84FE;  // of GL_EXT_texture_filter_anisotropic
    // software_device() is asked as well, because detailed_ground() also says yes on a processor
    // when TILLBROOK_AS_GPU is set.
    static const bool possible = detailed_ground() && !software_device() && has_extension("EXT_texture_filter_anisotropic");
    if (possible) glTexParameterf(target, MAX_ANISOTROPY, 4);
}

constexpr int LAYER_SIDE = 512;  // of the ground's pictures

GpuTextures::GpuTextures() {
    // With smaller sizes like those they stand in for: software drivers make a shader of its own for each kind of picture.
    Image plain{2, 2, std::vector<uint8_t>(16, 255)};
    _white = upload(plain, true, true);
    // Blue stays 255: as a normal, (128, 128, 255) points straight out of the surface.
    for (size_t i = 0; i < 16; i += 4) plain.rgba[i] = plain.rgba[i + 1] = 128;
    _flat = upload(plain, true, true);
}

GpuTextures::~GpuTextures() {
    // An entry that is not ready still has the name of _white, which is deleted once below.
    for (auto& [path, t] : _by_path)
        if (t->ready) glDeleteTextures(1, &t->name);
    for (auto& [image, t] : _by_image)
        if (t->ready) glDeleteTextures(1, &t->name);
    glDeleteTextures(1, &_white);
    glDeleteTextures(1, &_flat);
}

// A picture half as large, each pixel the mean of four.
static std::vector<uint8_t> half_size(const uint8_t* finer, int width, int height) {
    const int w = std::max(width / 2, 1), h = std::max(height / 2, 1);
    std::vector<uint8_t> out(size_t(w) * h * 4);
    // Where a side is only 1 long the step is 0, and the same pixel counts twice instead of one
    // beyond the end. Of an odd side the last row or column is left out: 5 becomes 2, from the
    // first 4.
    const size_t right = width > 1 ? 4 : 0, below = height > 1 ? size_t(width) * 4 : 0;
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) {
            const uint8_t* from = finer + (size_t(y) * 2 * width + size_t(x) * 2) * 4;
            uint8_t* to = &out[(size_t(y) * w + x) * 4];
            for (int c = 0; c < 4; ++c)
                to[c] = static_cast<uint8_t>((from[c] + from[c + right] + from[c + below] + from[c + below + right] + 2) / 4);
        }
    return out;
}

GLuint GpuTextures::upload(const Image& image, bool smooth, bool mipmaps) {
    GLuint name = 0;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                    mipmaps      ? (smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_LINEAR)
                        : smooth ? GL_LINEAR
                                 : GL_NEAREST);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, image.width, image.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, image.rgba.data());
    // The sizes have to go down to 1 x 1, or the texture is incomplete: 4 x 1 is followed by 2 x 1
    // and 1 x 1.
    if (mipmaps && drawn_in_software()) {
        // Its own way draws each size, and builds a shader for that first.
        std::vector<uint8_t> level;
        for (int l = 1, w = image.width, h = image.height; w > 1 || h > 1; ++l) {
            // half_size() returns a new vector before `level` is replaced, so it may read from the
            // old one.
            level = half_size(l == 1 ? image.rgba.data() : level.data(), w, h);
            w = std::max(w / 2, 1), h = std::max(h / 2, 1);
            glTexImage2D(GL_TEXTURE_2D, l, GL_RGBA8, w, h, 0, GL_RGBA, GL_UNSIGNED_BYTE, level.data());
        }
    } else if (mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
    if (mipmaps && smooth) sharpen_from_the_side(GL_TEXTURE_2D);
    return name;
}

static uint8_t odd_sides(const Image& image) {
    // A power of two shares no bit with the number below it. 300 x 256 gives 1, 256 x 300 gives 2,
    // and 300 x 300 gives 3.
    auto odd = [](int side) { return (side & (side - 1)) != 0; };
    return static_cast<uint8_t>(odd(image.width) + odd(image.height) * 2);
}

GpuTextures::Wanted* GpuTextures::get(const std::string& path, const std::shared_ptr<const Image>& image, bool smooth, bool may_wait) {
    if (image) {
        // The key is an address. The entry holds the image as well, so that no other image can
        // come to lie at that address while it is known. The first call decides about `smooth`,
        // here and for paths.
        std::unique_ptr<Wanted>& known = _by_image[image.get()];
        if (!known) {
            known = std::make_unique<Wanted>();
            known->image = image;
            bring_pixels_back(image);
            known->name = upload(*image, smooth, true);
            known->odd = odd_sides(*image);
            let_pixels_go(image);
            known->ready = true;
        }
        return known.get();
    }
    if (path.empty()) return nullptr;
    std::unique_ptr<Wanted>& known = _by_path[path];
    if (!known) {
        known = std::make_unique<Wanted>();
        known->path = path;
        known->smooth = smooth;
        known->name = _white;
        known->loading = load_later<Image>(path, 1);
        // Whoever had it loaded beforehand sees no white moment.
        known->awaited = known->loading.ready() && may_wait && errands;
        // Without errands the upload happens within this call, and the entry is ready when it
        // returns.
        if (known->loading.ready() && !known->awaited) take(*known, nullptr);
    } else if (known->ready) forget_loaded<Image>(path);  // whoever had it loaded did not know that it is here
    return known.get();
}

// Shared by the entry and its errand, so that the errand can still write here if the entry is
// gone. Name and odd may be read only once `over` is true.
struct GpuTextures::Sent {
    GLuint name = 0;
    uint8_t odd = 0;
    Errands::Over over;
};

void GpuTextures::take(Wanted& loaded, Errands* errands) {
    std::shared_ptr<const Image> image = std::exchange(loaded.loading, {}).get();
    forget_loaded<Image>(loaded.path);
    bring_pixels_back(image);
    const bool ours = image.use_count() == 1;  // else somebody may let its pixels go meanwhile
    loaded.sent = std::make_shared<Sent>();
    // If others hold the image too, the work is done here and now, while its pixels are sure to be
    // there.
    loaded.sent->over = run_errand(ours ? errands : nullptr, [sent = loaded.sent, image = std::move(image), smooth = loaded.smooth] {
        // In software nothing is drawn finer than the land, on which the same pictures lie.
        Image smaller;
        // Both sides have to be too large, and it is halved only once: 1024 x 1024 becomes 512 x
        // 512, 2048 x 2048 becomes 1024 x 1024, and 1024 x 512 stays.
        const bool too_fine = drawn_in_software() && image->width > LAYER_SIDE && image->height > LAYER_SIDE;
        if (too_fine) smaller = {image->width / 2, image->height / 2, half_size(image->rgba.data(), image->width, image->height)};
        const Image& shown = too_fine ? smaller : *image;
        sent->name = upload(shown, smooth, true);
        sent->odd = odd_sides(shown);
    });
    show_sent(loaded);
}

void GpuTextures::show_sent(Wanted& one) {
    if (!*one.sent->over) return;
    one.name = one.sent->name;
    one.odd = one.sent->odd;
    one.ready = true;
    one.sent = nullptr;
}

void GpuTextures::upload_some(float most_ms) {
    Stopwatch watch;
    for (auto& [path, t] : _by_path) {
        if (t->sent) show_sent(*t);
        if (t->ready || !t->loading.ready()) continue;
        // Passed over twice and taken at the third look; by then the image may have no other
        // holder and can go to the thread.
        if (errands && t->looks++ < 2) continue;  // who loaded it still holds it
        take(*t, errands);
        // Looked at only after an upload, so at least one picture gets on in each call, however
        // small the limit.
        if (watch.ms() > most_ms) break;
    }
    // Pictures made in code go with the last thing that shows them.
    for (auto it = _by_image.begin(); it != _by_image.end();) {
        // A count of 1 means that only this entry still holds it.
        if (it->second->image.use_count() > 1) {
            ++it;
            continue;
        }
        glDeleteTextures(1, &it->second->name);
        it = _by_image.erase(it);
    }
}

bool GpuTextures::all_ready() const {
    return std::all_of(_by_path.begin(), _by_path.end(), [](const auto& t) { return t.second->ready; });
}

// --- the ground ---

GpuStack::~GpuStack() {
    for (Coming& one : _coming)
        if (one.job) one.job->cancel();
    glDeleteTextures(1, &_shown);
    drop_next();
}

void GpuStack::drop_next() {
    // Errands run in order, so those that still make or fill this stack come before its deletion.
    // The name is read only when the errand runs, as it may still be 0 now.
    if (_next) run_errand(_errands, [next = _next] { glDeleteTextures(1, next.get()); });
    _next = nullptr;
}

void shape_layer_stack(int side, int levels, size_t layers) {
    glTexStorage3D(GL_TEXTURE_2D_ARRAY, levels, GL_RGBA8, side, side, static_cast<GLsizei>(layers));
    // In software a look into two sizes at once costs twice as much, and hardly shows.
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, drawn_in_software() ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR_MIPMAP_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
}

static GLuint layer_stack(int side, int levels, size_t layers) {
    GLuint name = 0;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D_ARRAY, name);
    shape_layer_stack(side, levels, layers);
    return name;
}

static std::vector<uint8_t> in_layer_size(const GpuStack::Picture& wanted) {
    // Its own, not the one that the interface may show as well: that one's pixels come and go.
    const auto image = wanted.path.empty() ? nullptr : std::static_pointer_cast<const Image>(resources_detail::read<Image>(wanted.path));
    std::vector<uint8_t> pixels(size_t(LAYER_SIDE) * LAYER_SIDE * 4);
    for (int y = 0; y < LAYER_SIDE; ++y)
        for (int x = 0; x < LAYER_SIDE; ++x) {
            uint8_t* to = &pixels[(size_t(y) * LAYER_SIDE + x) * 4];
            if (!image || image->width < 1) {
                std::memcpy(to, wanted.plain.data(), 4);
                continue;
            }
            // The mean of what falls into this pixel, four looks are enough for twice the size.
            for (int c = 0; c < 4; ++c) {
                int sum = 0;
                for (int k = 0; k < 4; ++k) {
                    // Looks at a grid twice as fine as the layer. From a width of 1024 these are
                    // four pixels side by side, from 512 the same one four times, and from 2048
                    // every second one is skipped.
                    const int sx = (x * 2 + k % 2) * image->width / (LAYER_SIDE * 2),
                              sy = (y * 2 + k / 2) * image->height / (LAYER_SIDE * 2);
                    sum += image->rgba[(size_t(sy) * image->width + sx) * 4 + c];
                }
                to[c] = static_cast<uint8_t>((sum + 2) / 4);
                // Stretches the tilt of a normal about its middle, 128: with a depth of 2, 160
                // becomes 192, and 250 would be 372 and is held at 255. A depth of 0 changes
                // nothing.
                if (wanted.depth > 0 && c < 2)
                    to[c] = static_cast<uint8_t>(clamp(128 + static_cast<float>(to[c] - 128) * wanted.depth, 0.0f, 255.0f));
            }
        }
    return pixels;
}

void GpuStack::begin(const std::vector<Picture>& pictures, Errands* errands) {
    _errands = errands;
    for (Coming& one : _coming)
        if (one.job) one.job->cancel();
    _coming.clear();
    _sent = 0;
    std::vector<uint8_t> plain[2];  // of two sizes, like the real ones, see GpuTextures
    for (const Picture& picture : pictures) {
        // Five pixels for each layer: the first four fill its 2 x 2 size, the fifth its 1 x 1.
        for (int i = 0; i < 5; ++i) plain[i / 4].insert(plain[i / 4].end(), picture.plain.begin(), picture.plain.end());
        Coming& one = _coming.emplace_back();
        // The job holds the levels too, so they outlive a `_coming` that is cleared while it runs.
        one.levels = std::make_shared<Levels>();
        one.job = start_job(
            [levels = one.levels, picture] {
            levels->push_back(in_layer_size(picture));
            // Nine halvings, from 512 to 1, make ten levels with the first, as many as go_on()
            // gives the stack.
            for (int side = LAYER_SIDE; side > 1; side /= 2) levels->push_back(half_size(levels->back().data(), side, side));
            },
            3);
    }
    // A stack that is already shown stays until the new one is full.
    if (!_shown) {
        _shown = layer_stack(2, 2, pictures.size());
        for (int level = 0; level < 2; ++level)
            glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, 0, 0, 0, 2 - level, 2 - level, static_cast<GLsizei>(pictures.size()), GL_RGBA,
                            GL_UNSIGNED_BYTE, plain[level].data());
    }
    drop_next();
}

void GpuStack::bind(GLenum unit) {
    glActiveTexture(unit);
    if (!_coming.empty()) go_on();
    // Has to come after go_on(), which may itself bind the unfinished stack to this unit.
    glBindTexture(GL_TEXTURE_2D_ARRAY, _shown);
}

// One step a call, and none while the last errand is under way: make the stack, fill one layer
// after another, then swap. With three layers, no thread and all jobs done, the first three calls
// only wait, the fourth makes the stack, the next three fill it, and the eighth shows it.
void GpuStack::go_on() {
    if (_errand && !*_errand) return;
    if (_sent < _coming.size()) {
        Coming& one = _coming[_sent];
        if (!one.job->done()) return;
        if (!_next) {  // large: enough for one frame, and the first pictures have much to do themselves
            if (!_errands && ++_looks < 4) return;
            _next = std::make_shared<GLuint>(0);
            _errand = run_errand(_errands, [next = _next, layers = _coming.size()] { *next = layer_stack(LAYER_SIDE, 10, layers); });
            return;
        }
        // The layer's number is copied, since _sent moves on before the errand may have begun.
        _errand = run_errand(_errands, [next = _next, levels = std::move(one.levels), layer = static_cast<GLint>(_sent)] {
            glBindTexture(GL_TEXTURE_2D_ARRAY, *next);
            glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
            for (int l = 0, side = LAYER_SIDE; l < static_cast<int>(levels->size()); ++l, side /= 2)
                glTexSubImage3D(GL_TEXTURE_2D_ARRAY, l, 0, 0, layer, side, side, 1, GL_RGBA, GL_UNSIGNED_BYTE, (*levels)[l].data());
        });
        one = {};
        ++_sent;
        return;
    }
    glBindTexture(GL_TEXTURE_2D_ARRAY, *_next);
    sharpen_from_the_side(GL_TEXTURE_2D_ARRAY);
    // The old stack goes only now that each layer of the new one is filled, so there is one to
    // show in every frame.
    glDeleteTextures(1, &_shown);
    _shown = *std::exchange(_next, nullptr);
    _coming.clear();
}

void GpuGround::bind(const std::shared_ptr<const GroundLayers>& layers, Errands* errands) {
    if (_revision != layers->revision) {
        _of = layers;
        _revision = layers->revision;
        std::vector<GpuStack::Picture> colors, normals;
        for (int i = 0; i < layers->count; ++i) {
            const TerrainLayer& from = layers->layers[i];
            // Four layers share a vector: layer 5 is in [1][1]. It holds repeats per metre, and a
            // scale of 0 counts as 0.01 m, giving 100.
            _scales[i / 4][i % 4] = 1 / std::max(from.scale_m, 0.01f);
            GpuStack::Picture& color = colors.emplace_back(GpuStack::Picture{from.texture, {0, 0, 0, 255}});
            for (int c = 0; c < 3; ++c) color.plain[c] = static_cast<uint8_t>(clamp((&from.color.r)[c], 0.0f, 1.0f) * 255);
            normals.push_back({from.normal_map, {128, 128, 255, 255}, from.normal_depth});
        }
        _colors.begin(colors, errands);
        if (detailed_ground()) _normals.begin(normals, errands);
    }
    if (detailed_ground()) _normals.bind(GL_TEXTURE6);
    _colors.bind(GL_TEXTURE5);
    // Only the colours are asked; the normals may still be on their way.
    layers->shown = _colors.complete();
}
