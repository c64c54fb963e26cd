/*
 * Makes the small pictures that cards and pages show, and keeps them for the whole run under the
 * model's key. A ModelPicture first looks among the kept ones; failing that it reads the picture
 * lying beside the model, or waits for the model's files and has the PictureQueue draw it. Either
 * way the result is cropped by framed(), kept, and found by the next control with the same key.
 * Where nothing can be shown, letters take its place. start() has to run before models are drawn,
 * because it adds the queue.
 */
#include "game/thumbnails/thumbnails.h"

#include "base/jobs.h"
#include "base/log.h"
#include "engine/gui/gui.h"
#include "engine/models/scale_image.h"
#include "engine/render/environment.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "engine/render/picture_queue.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "game/thumbnails/skin_swatch.h"
#include "game/ui_kit/uit.h"
#include "rules/plot_paints.h"

#include <unordered_map>

namespace {

constexpr int SMALLEST = 96, LARGEST = 300;  // pixels along the longer side
constexpr float FINER = 1.5f;                // drawn so much larger than it is kept: software draws hard edges
constexpr float FINEST = 1000;

struct Kept {
    ImagePtr picture;
    int side = 0;  // it is sharp up to there
};
constexpr int LARGEST_FILE = 192;
// For the whole run, by ThumbModel::key(): all models together are some 40 MB.
std::unordered_map<std::string, Kept>& kept_pictures() {
    static std::unordered_map<std::string, Kept> pictures;
    return pictures;
}

// --- pictures made beforehand ---

// Some stand on the white of a studio: three white corners tell.
void clear_studio_white(Image& image) {
    const auto lightest = [&](size_t pixel, int least) {
        const uint8_t* p = &image.rgba[pixel * 4];
        return p[0] >= least && p[1] >= least && p[2] >= least;
    };
    const size_t all = size_t(image.width) * image.height, row = image.width;
    // Too small to have four separate corners to judge by.
    if (image.width < 4 || all < row * 2) return;
    // The corners must reach 230, but pixels are then cleared from 225 on, so slightly darker
    // white goes as well.
    const int white = lightest(0, 230) + lightest(row - 1, 230) + lightest(all - row, 230) + lightest(all - 1, 230);
    for (size_t pixel = 0; white >= 3 && pixel < all; ++pixel)
        if (lightest(pixel, 225)) image.rgba[pixel * 4 + 3] = 0;
}

// What there is to see of it, no larger than wanted.
ImagePtr framed(const Image& image, int side) {
    // Starts inside out, so that an image without a visible pixel leaves right < left and gives
    // nullptr below. Pixels with an alpha under 12 count as empty.
    int left = image.width, right = -1, top = image.height, bottom = -1;
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x) {
            if (image.rgba[(size_t(y) * image.width + x) * 4 + 3] < 12) continue;
            left = std::min(left, x);
            right = std::max(right, x);
            top = std::min(top, y);
            bottom = y;
        }
    if (right < left) return nullptr;
    auto part = std::make_shared<Image>();
    part->width = right - left + 1;
    part->height = bottom - top + 1;
    part->rgba.reserve(size_t(part->width) * part->height * 4);  // kept for the whole run: no more than it needs
    for (int y = top; y <= bottom; ++y) {
        const auto first = image.rgba.begin() + (std::ptrdiff_t(y) * image.width + left) * 4;
        part->rgba.insert(part->rgba.end(), first, first + std::ptrdiff_t(part->width) * 4);
    }
    const int longest = std::max(part->width, part->height);
    if (longest <= side) return part;
    // Keeps the proportions: 400 by 200 with a side of 96 becomes 96 by 48. Very thin things keep
    // at least one pixel.
    const auto scaled = [&](int length) { return std::max(1, length * side / longest); };
    return std::make_shared<Image>(scaled_down(*part, scaled(part->width), scaled(part->height)));
}

// Reads a picture file and keeps no more of it than a window can show.
struct PictureReading : Job {
    PictureReading(std::string path, bool from_studio) : path(std::move(path)), from_studio(from_studio) {}
    // Done after one step, even on failure. picture then stays null, which ModelPicture::keep()
    // takes as the sign to show letters.
    bool step() override {
        const auto bytes = packaged().read(path);
        std::string error = "missing";
        const auto image = bytes ? read_image(*bytes, error) : nullptr;
        if (!image) {
            log_warning("[Thumbnails] %s: %s", path.c_str(), error.c_str());
            return true;
        }
        if (from_studio) clear_studio_white(*image);
        picture = framed(*image, LARGEST_FILE);
        return true;
    }
    std::string path;
    bool from_studio;
    ImagePtr picture;
};

// --- drawing a model ---

void look_at(Camera3D& camera, const std::vector<Vec3>& corners, const ThumbModel& model) {
    Box3 box;
    for (const Vec3& corner : corners) box.add(corner);
    // The camera's axes, built from the direction to the eye. That direction must not be straight
    // up or down: the cross product would be zero and could not be normalized.
    const Vec3 middle = box.empty() ? Vec3(0) : box.center(), back = glm::normalize(model.eye),
               side = glm::normalize(glm::cross(Vec3(0, 1, 0), back)), up = glm::cross(back, side);
    camera.angle = radians(model.angle_deg);
    // A least distance keeps the near and far planes apart when there are no corners.
    float distance = 0.02f;
    for (const Vec3& corner : corners) {
        const Vec3 from = corner - middle;
        const float away = std::max(std::fabs(glm::dot(from, side)), std::fabs(glm::dot(from, up)));
        // Each corner asks for a distance at which it fits the angle with 3 % to spare, and the
        // greatest wins. At 22 degrees a corner 1 off the axis and 0.5 towards the camera needs
        // 1.03 / 0.194 + 0.5, about 5.8.
        distance = std::max(distance, away * 1.03f / std::tan(camera.angle / 2) + glm::dot(from, back));
    }
    // Both planes follow the distance, so a tiny tool and a large barn are treated alike.
    camera.near_m = distance * 0.1f;
    camera.far_m = distance * 4;
    camera.set_position(middle + back * distance);
    camera.look_at(middle);
}

// Fills a stage for one picture: light first, then the model, then the camera, which needs the
// corners of all model parts.
void set_stage(const ThumbModel& model, World3D& stage, Camera3D& camera) {
    if (auto* air = stage.find<Environment>()) {
        air->ambient_color = {0.92f, 0.94f, 0.98f};
        air->ambient_energy = 0.6f;
        air->ambient_sky_share = 0;
    }
    const auto light = [&](float elevation, float compass, float energy) {
        auto* sun = stage.add<SunLight>();
        sun->set_direction(radians(elevation), radians(compass));
        sun->energy = energy;
        sun->shadows = false;
    };
    light(42, 48, 1.1f);
    light(18, -120, 0.45f);
    auto thing = model.stage();
    // The stage stays empty, the drawn image shows nothing, framed() returns nullptr and the
    // control ends up with letters.
    if (!thing) return;
    std::vector<Vec3> corners;
    // The holder's turn and scale, taken before it is moved into the stage. The parts' own
    // transforms are multiplied with it below.
    const Mat4 place = thing->transform().matrix();
    for (Node* child : thing->children()) {
        auto* part = dynamic_cast<ModelInstance*>(child);
        if (!part) continue;
        DrawSettings how = part->settings();
        how.detail = FINEST;  // nothing else is in the picture, which is kept
        part->set_settings(how);
        const Box3 box = part->bounds();
        if (box.empty()) continue;
        const Mat4 to_stage = place * part->transform().matrix();
        // Three bits choose low or high on each axis: corner 5, binary 101, is high x, low y, high
        // z. Turning the corners fits more closely than boxing a turned box again.
        for (int corner = 0; corner < 8; ++corner)
            corners.emplace_back(
                to_stage *
                Vec4(corner & 1 ? box.high.x : box.low.x, corner & 2 ? box.high.y : box.low.y, corner & 4 ? box.high.z : box.low.z, 1));
    }
    stage.add_child(std::move(thing));
    look_at(camera, corners, model);
}

// --- what a window shows ---

// Looks for its picture when it is first drawn on the screen: cards that nobody scrolls to cost nothing.
class ModelPicture : public Picture {
public:
    // Members are initialised in the order of their declaration, and _key and _file are computed
    // from _model, so _model has to stay declared before them.
    ModelPicture(ThumbModel model, std::string letters)
        : _model(std::move(model)), _key(_model.key()), _file(_model.companion()), _letters(std::move(letters)) {
        // Whatever size is kept is shown at once; draw() finds out whether it is sharp enough.
        if (const Kept& kept = kept_pictures()[_key]; kept.picture) set_image(kept.picture);
    }
    void fetch() { run_frames(); }  // without being seen

protected:
    void draw(Painter& painter) override {
        const float scale = gui() ? gui()->scale() : 1;
        // The longer side in real pixels: 64 units at a scale of 2 need 128. The limits keep tiny
        // cards from asking for several sizes and large ones from costing too much.
        _side = clamp(static_cast<int>(std::ceil(std::max(own_size().x, own_size().y) * scale)), SMALLEST, LARGEST);
        _seen_at = tree() ? static_cast<int>(tree()->frame_number()) : 0;
        // Another control may have finished the same picture meanwhile, so the shared store is
        // asked at each draw. If its picture is too small, work starts once; after a failure this
        // control does not try again.
        if (kept_pictures()[_key].side >= _side) set_image(kept_pictures()[_key].picture);
        else if (!_asked && !_failed) run_frames();
        Picture::draw(painter);
    }
    // Runs each frame until the file is read or the model is loaded, and then switches itself off.
    void frame(float) override {
        if (!_file.empty()) {
            // The white of a studio is cleared only from a picture beside a model. Where the path
            // is itself the picture, as with paints, white belongs to it.
            if (!_reading) start_job(JobPtr(_reading = std::make_shared<PictureReading>(_file, _model.path != _file)));
            if (!_reading->done()) return;
            run_frames(false);
            // Kept as sharp up to LARGEST although it has at most 192 pixels: the file has no more
            // to give, and a smaller number would have it read again for each larger card.
            return keep(std::exchange(_reading, nullptr)->picture, LARGEST);
        }
        // Asking also starts the loading, so this line has to be reached again until the answer is
        // yes.
        if (!_model.loaded()) return;
        run_frames(false);
        auto* queue = tree()->service<PictureQueue>();
        if (!queue) return;
        _asked = true;
        // What came into view last is drawn first.
        queue->take(
            this, static_cast<int>(static_cast<float>(_side) * FINER),
            [model = _model](World3D& stage, Camera3D& camera) { set_stage(model, stage, camera); },
            [this, side = _side](const Image& image) {
            // From here a larger size may be asked for. side was captured when the request was
            // made, since _side can change while it waits.
            _asked = false;
            keep(framed(image, side), side);
            },
            _seen_at);
    }

private:
    void keep(ImagePtr picture, int side) {
        _failed = !picture;
        // The letters are laid over this control, which stays in place.
        if (_failed) return IconCatalog::add_letters(*this, _letters, 26);
        kept_pictures()[_key] = {picture, side};
        set_image(std::move(picture));
    }

    ThumbModel _model;
    std::string _key, _file, _letters;
    std::shared_ptr<PictureReading> _reading;
    int _side = SMALLEST, _seen_at = 0;
    bool _asked = false, _failed = false;
};

// The picture takes no part in pointing, so that the card it lies on gets the clicks.
std::unique_ptr<Control> sized(std::unique_ptr<Control> control, Vec2 size) {
    control->set_min_size(size);
    control->set_pointer_mode(PointerMode::ignore);
    return control;
}

std::unique_ptr<Control> swatch(const Color& color, Vec2 size, float radius = 6) {
    StyleBox box{.fill = color.with_alpha(1), .border = UIT::white(0.2f), .border_width = 1, .radius = radius};
    return sized(std::make_unique<Panel>(box), size);
}

std::unique_ptr<Control> letter_tile(const std::string& letters, Vec2 size, float font_size) {
    auto tile = sized(std::make_unique<Panel>(StyleBox{.fill = {0.08f, 0.11f, 0.09f, 0.85f}, .radius = 6}), size);
    IconCatalog::add_letters(*tile, letters, font_size);
    return tile;
}

std::unique_ptr<Control> picture_file(const std::string& path, Vec2 size) {
    return path.empty() || !packaged().exists(path) ? nullptr : IconCatalog::texture_panel(load<Image>(path), size.x, size.y);
}

std::unique_ptr<Control> paint_picture(Id paint, Vec2 size) {
    const PaintCatalog::Paint* def = PaintCatalog::def(paint);
    if (!def) return nullptr;
    // The texture's path stands in for a model. companion() returns that same path, so
    // ModelPicture reads the file and no stage is built.
    ThumbModel texture;
    texture.path = def->albedo();
    if (texture.exists()) {
        auto shown = std::make_unique<ModelPicture>(texture, "");
        shown->set_fit(PictureFit::cover);
        return sized(std::move(shown), size);
    }
    return swatch({def->thumb_color.x, def->thumb_color.y, def->thumb_color.z}, size, 8);
}

// nullptr for whatever is no plain colour or face, such as a hairstyle; make() then goes on to
// icons and models.
std::unique_ptr<Control> appearance_swatch(const ShopEntryIcon& entry, Vec2 size) {
    if (entry.buy_kind != "appearance") return nullptr;
    const Id value = Id::of(entry.appearance_value);
    if (entry.appearance_key == "skin") return swatch(skin_swatch(value), size);
    if (entry.appearance_key == "hair_color") return swatch(AppearanceCatalog::hair_color(value), size);
    if (entry.appearance_key == "shirt_tint" || entry.appearance_key == "pants_tint")
        return swatch(AppearanceCatalog::cloth_tint(value), size);
    if (entry.appearance_key == "face") {
        auto face = picture_file(AppearanceCatalog::face_path(value), size);
        // The face picture is multiplied with the tone of bare skin, to look as it does on a
        // figure.
        if (face) face->set_tint(BARE_SKIN);
        return face;
    }
    return nullptr;
}

std::unique_ptr<Control> model_picture(const std::optional<ThumbModel>& model, Id item, Vec2 size) {
    // Either source will do: a model file, or a picture made beforehand without it.
    if (!model || (!model->exists() && model->companion().empty())) return nullptr;
    return sized(std::make_unique<ModelPicture>(*model, UIT::item_icon(item)), size);
}

}  // namespace

void Thumbnails::start(SceneTree& tree) {
    tree.add_service<PictureQueue>("Thumbnails");
    // The catalog gets only the step that shows models, which returns nullptr where there is none.
    // make() is not handed over, because it turns to the catalog itself when it finds no model.
    IconCatalog::set_thumb_maker([](ThumbKind kind, Id item, Vec2 size) { return model_picture(model_of(kind, item), item, size); });
}

std::unique_ptr<Control> Thumbnails::make(ThumbKind kind, Id item, Vec2 size) {
    std::unique_ptr<Control> shown = kind == ThumbKind::paint ? paint_picture(item, size) : model_picture(model_of(kind, item), item, size);
    if (!shown) shown = IconCatalog::make_item_icon(item.text(), size.x, size.y);
    return shown ? std::move(shown) : letter_tile(UIT::item_icon(item), size, 26);
}

std::unique_ptr<Control> Thumbnails::make(const ThumbModel& model, Vec2 size) {
    auto shown = model_picture(model, {}, size);
    return shown ? std::move(shown) : letter_tile("?", size, 26);
}

std::unique_ptr<Control> Thumbnails::make(const ShopEntryIcon& entry, Vec2 size, bool model_last) {
    if (auto swatch = appearance_swatch(entry, size)) return swatch;
    const std::string item = IconCatalog::item_id_from_shop(entry);
    // An icon goes first if the caller wants models last or the entry is not shown by one.
    // Otherwise the model is tried and the icon follows it.
    if (model_last || !IconCatalog::shop_uses_glb(entry))
        if (auto icon = IconCatalog::make_item_icon(item, size.x, size.y)) return icon;
    if (auto shown = model_picture(model_of(entry), Id::of(item), size)) return shown;
    if (auto icon = IconCatalog::make_item_icon(item, size.x, size.y)) return icon;
    const std::string letters = UIT::item_icon(Id::of(item));
    // Letters follow the shorter side: a tile of 64 by 80 gives 26.
    return letter_tile(letters.empty() ? "?" : letters, size, std::floor(0.42f * std::min(size.x, size.y)));
}

// Answers at once and does not wait: "" means not ready or not possible, and the caller has to ask
// again. The first call hangs a hidden picture under asks, a later one finds the result in the
// store, frees that node and remembers the finished address.
std::string Thumbnails::png_address(Node& asks, ThumbKind kind, Id item) {
    static std::unordered_map<std::string, std::string> addresses;
    const auto model = model_of(kind, item);
    if (!model) return "";
    // References into an unordered_map outlast later insertions, so address and kept stay valid
    // while a new ModelPicture adds entries.
    std::string& address = addresses[model->key()];
    if (!address.empty()) return address;
    const Kept& kept = kept_pictures()[model->key()];
    const std::string name = "Drawn for a page: " + model->key();
    Node* drawing = asks.child(name);
    if (!kept.picture) {
        // A drawing already under way is not started twice. One that failed stays as a child and
        // so prevents further attempts from the same node.
        if (drawing || (!model->exists() && model->companion().empty())) return "";
        auto* picture = asks.add<ModelPicture>(*model, "");
        picture->set_name(name);
        picture->set_shown(false);
        // A hidden control is not drawn, so draw() would not start the work. Its side stays at
        // SMALLEST.
        picture->fetch();
        return "";
    }
    if (drawing) drawing->free();
    // The store may hold a larger picture made for a card; the page gets at most 96 pixels.
    const ImagePtr small = framed(*kept.picture, 96);
    return address = small ? "data:image/png;base64," + base64(png_bytes(*small)) : "";
}
