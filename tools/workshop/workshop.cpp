/*
 * Lets one pick a thing of a page, move its handles by mouse or change its settings, and undo,
 * redo or save the result. The edited data is an entry in Fitting; show() derives _whole and
 * _handles from it, and edits to the open thing end in show() so that screen and data agree. Input
 * changes the choice, the drag or the view angles, and frame() turns these into camera, gizmo and
 * marks. The node has to enter the tree, which builds stage and panel, before open() is called.
 */
#include "tools/workshop/workshop.h"

#include "base/files.h"
#include "base/text.h"
#include "engine/gui/gui.h"
#include "engine/gui/gui_layer.h"
#include "engine/render/view3d.h"
#include "engine/scene/scene_tree.h"
#include "tools/workshop/surface.h"

#include <algorithm>

namespace {

// Both in window pixels. The panel's width matters twice: frame_thing() fits the thing into what
// is left free, and frame() shifts the view by half of it.
constexpr float MARK_NEAR_PX = 14, PANEL_PX = 320;
constexpr const char* DRAFTS = "workshop_drafts.json";

}  // namespace

Workshop::Workshop(const PageRow& page, std::string home) : Node("Workshop"), _page(page.make()) {
    // A page without a table saves nothing: _fitting stays null, entry() gives an empty object,
    // and put() just says so.
    if (!_page->table().empty()) _fitting = std::make_unique<Fitting>(_page->table(), std::move(home));
    run_frames(true, 50);
}

Workshop::~Workshop() = default;

void Workshop::enter() {
    // Entering again keeps the stage, gizmo and panel instead of building them twice.
    if (_stage) return;
    _stage = std::make_unique<Stage>(*tree(),
                                     _page->in_town()     ? Stage::Ground::town
                                         : _page->walks() ? Stage::Ground::none
                                                          : Stage::Ground::meadow);
    _gizmo = _stage->world->add<Gizmo>();
    _gizmo->set_visible(false);
    take_up_drafts();
    build_panel();
    if (auto* input = tree()->service<Input>())
        input->listen(InputStage::late, this, [this](const InputEvent& event) { return this->input(event); });
}

// --- what is open ---

Json Workshop::entry() const { return _fitting ? _fitting->entry(entry_key()) : Json::object(); }

bool Workshop::open(const std::string& thing) {
    const auto things = _page->things();
    const auto found = thing.empty() ? things.begin() : std::find(things.begin(), things.end(), thing);
    if (found == things.end()) return false;
    _thing = *found;
    // The index belonged to the former thing's handles, so it is dropped before show() brings new
    // ones.
    _chosen = -1;
    show();
    build_settings();
    frame_thing();
    say(_fitting && !_fitting->trouble().empty() ? _fitting->trouble() : _page->about());
    return true;
}

void Workshop::next(int by) {
    const auto things = _page->things();
    const auto now = std::find(things.begin(), things.end(), _thing) - things.begin(), count = static_cast<std::ptrdiff_t>(things.size());
    // Adding count wraps backwards too: of 5 things, from 0 with by = -1, (0 - 1 + 5) % 5 = 4. So
    // by must not be less than -count.
    open(things[static_cast<size_t>((now + by + count) % count)]);
}

// Replaces _handles, so a pointer from chosen() or a reference into the list must not be used
// after this call.
void Workshop::show() {
    _page->show(*_stage, _thing);
    _whole = _page->whole(entry());
    _handles = _page->handles(_whole);
    if (_chosen >= static_cast<int>(_handles.size())) _chosen = -1;
    // Marks are added here and never taken away; when a thing has fewer handles than there are
    // marks, frame() hides the surplus.
    while (_marks.size() < _handles.size()) {
        Material look;
        look.color = {1, 0.85f, 0.2f, 0.9f};
        look.unlit = true;
        look.depth_test = look.fog = false;
        look.blend = Blend::blended;
        look.priority = 90;
        auto* mark = _marks.emplace_back(_stage->world->add<MeshInstance>(sphere_mesh(1, 10, 6), look, "Mark"));
        mark->set_settings({.layers = Gizmo::LAYER, .casts_shadow = false, .receives_shadow = false});
    }
    fill_panel();
}

const Handle* Workshop::chosen() const { return _chosen >= 0 ? &_handles[static_cast<size_t>(_chosen)] : nullptr; }

void Workshop::choose(int handle) {
    _chosen = handle;
    fill_panel();
}

// --- changes ---

void Workshop::put(const Handle& handle, const Transform& local, bool goes_on) {
    if (!_fitting || !_fitting->trouble().empty()) return say(_fitting ? _fitting->trouble() : "nothing is saved here");
    const Json before = entry();
    // The new place is worked into the entry that begun() returns; _whole is for reading and is
    // derived again in show().
    const Json begun = _page->begun(before, _whole, handle);
    Json changed = with_record(begun, handle, put_at(handle, record_of(begun, handle), local));
    // Settled at the first step of a drag and kept for the rest, so that the same row follows
    // throughout. Left Alt held at that moment means no twin, -1.
    if (!goes_on) _twin = tree()->service<Input>()->held(Key::left_alt) ? -1 : twin_of(begun, handle);
    Handle twin = handle;
    twin.row = _twin;
    // The twin's place is set outright from the same local, mirrored, not moved by a difference,
    // so small errors do not add up between the two.
    if (twin.row >= 0) changed = with_record(changed, twin, put_at(twin, record_of(begun, twin), mirrored(local)));
    _fitting->change(entry_key(), std::move(changed), goes_on);
    show();
}

// An empty result has two meanings: the setting belongs to the entry itself, or to a record while
// none is chosen. Callers tell them apart by of_record. A named part needs no choice.
std::optional<Handle> Workshop::owner(const Setting& setting) const {
    if (!setting.part.empty()) return Handle{.name = setting.part, .list = setting.part};
    const Handle* handle = setting.of_record ? chosen() : nullptr;
    return handle ? std::optional(*handle) : std::nullopt;
}

Json Workshop::value_of(const Setting& setting) const {
    if (setting.of_stage) return _page->setting(setting.field);
    const std::optional<Handle> handle = owner(setting);
    if (handle) return record_of(_whole, *handle)[setting.field];
    return setting.of_record ? Json() : _whole[setting.field];
}

void Workshop::set(const Setting& setting, const Json& value) {
    // Settings of the stage go to the page and bypass the Fitting, so they work on pages that save
    // nothing.
    if (setting.of_stage) {
        _page->set(*_stage, setting.field, value);
        return show();
    }
    if (!_fitting || !_fitting->trouble().empty()) return;
    const std::optional<Handle> handle = owner(setting);
    if (setting.of_record && !handle) return say("choose what it is for");
    Json changed = handle ? _page->begun(entry(), _whole, *handle) : entry();
    if (handle) {
        Json record = record_of(changed, *handle);
        record.set(setting.field, value);
        changed = with_record(changed, *handle, std::move(record));
    } else {
        changed.set(setting.field, value);
    }
    _fitting->change(entry_key(), std::move(changed));
    show();
}

// The reverse of eye_place(): handle 0 is where the eye stands, handle 1 what it looks at. With
// the eye at (0, 3, 4) from the middle, _away is 5, _pitch asin(0.6), about 0.64, and _yaw 0, from
// which eye_place() gives (0, 3, 4) again.
void Workshop::look_through() {
    if (!_page->eye() || _handles.size() < 2) return;
    const auto place = [&](const Handle& handle) { return Vec3(in_world(handle, record_of(_whole, handle))[3]); };
    _middle = place(_handles[1]);
    const Vec3 way = place(_handles[0]) - _middle;
    // Held at 0.2 or more, so that the division below does not meet zero when both handles share a
    // spot.
    _away = std::max(glm::length(way), 0.2f);
    _pitch = std::asin(clamp(way.y / _away, -1.0f, 1.0f));
    _yaw = std::atan2(way.x, way.z);
}

void Workshop::take_view() {
    if (!_page->eye() || _handles.size() < 2) return;
    put(_handles[0], {eye_place()}, false);
    // The first put() refills _handles through show(), so this handle is fetched only now. The
    // true marks it as a continuation of the first.
    put(_handles[1], {_middle}, true);
}

void Workshop::undo() {
    if (_fitting && _fitting->undo(entry_key())) show();
}

void Workshop::redo() {
    if (_fitting && _fitting->redo(entry_key())) show();
}

std::string Workshop::save() {
    if (!_fitting) return "nothing is saved here";
    const std::string wrong = _fitting->save(entry_key());
    show();
    say(wrong.empty() ? "saved: the next one that the game makes has it" : wrong);
    return wrong;
}

void Workshop::set_light(std::string_view name) {
    _light = name;
    _stage->light(name);
    _page->light(*_stage);
}

// --- unsaved work ---

void Workshop::take_up_drafts() {
    Json drafts;
    const auto text = read_file(user_path(DRAFTS));
    if (!_fitting || !text || !parse_json(*text, drafts)) return;
    // Drafts go in through change(), the same way as edits made by hand.
    for (const auto& [key, entry] : drafts[_page->table()].members()) _fitting->change(key, entry);
}

void Workshop::keep_drafts() const {
    if (!_fitting) return;
    Json drafts = Json::object(), own = Json::object();
    // One file holds the drafts of several tables, so it is read again and only this table's part
    // replaced. With no changed keys that part becomes an empty object, which clears older drafts.
    if (const auto text = read_file(user_path(DRAFTS))) parse_json(*text, drafts);
    if (!drafts.is_object()) drafts = Json::object();
    for (const std::string& key : _fitting->changed_keys()) own.set(key, _fitting->entry(key));
    drafts.set(_page->table(), std::move(own));
    if (const FileResult kept = write_file(user_path(DRAFTS), fitted_text(drafts)); !kept) std::fprintf(stderr, "%s\n", kept.error.c_str());
}

// --- the eye ---

Vec2 Workshop::picture() const {
    const auto* input = tree()->service<Input>();
    return input ? input->window_size() : Vec2(1280, 720);
}

Vec3 Workshop::eye_place() const {
    return _middle + Vec3(std::cos(_pitch) * std::sin(_yaw), std::sin(_pitch), std::cos(_pitch) * std::cos(_yaw)) * _away;
}

void Workshop::frame_thing() {
    const Box3 box = _page->bounds();
    _middle = box.center();
    // Whatever side one looks from.
    const Vec2 free(picture().x - (_panel->shown() ? PANEL_PX : 0), picture().y),
        half(std::hypot(box.size().x, box.size().z) / 2, box.size().y / 2);
    // Tangents of half the view, upwards and sideways within the free width. With up = 0.5 and 960
    // x 720 free, across = 0.5 * 960 / 720 = 0.67.
    const float up = std::tan(_stage->camera->angle / 2), across = up * free.x / std::max(free.y, 1.0f);
    // The tighter direction decides. For half = (2.5, 1) and the tangents above: 2.5 * 0.8 / 0.67
    // = 3 sideways, 1 / 0.5 = 2 upwards, so 3 * 1.2 + 2.5 * 0.6 = 5.1.
    _away = std::max(std::max(half.x * 0.8f / std::max(across, 0.1f), half.y / up) * 1.2f + half.x * 0.6f, 0.8f);
}

void Workshop::look_near(int handle) {
    // Sets _away afresh; without it the 0.4 below would bring the eye closer at each call.
    frame_thing();
    const Box3 box = _page->bounds();
    const Handle& at = _handles[static_cast<size_t>(handle)];
    // out is the offset from the centre in half sizes of the box: 1 or -1 lies on a face. The 0.01
    // keeps a flat box from dividing by zero.
    const Vec3 spot(in_world(at, record_of(_whole, at))[3]), out = (spot - box.center()) / glm::max(box.size() / 2.0f, Vec3(0.01f));
    _middle = spot;
    _away *= 0.4f;
    _pitch = spot.y < 0.3f ? 0.6f : 0.15f;  // a hitch from above
    // Near the front or back one looks from that end, turned 0.5 towards the side on which the
    // spot lies: out = (0.5, 0, -0.9) gives PI - 0.5, an eye behind and on the +x side.
    if (std::fabs(out.z) > 0.8f || (std::fabs(out.z) > 0.6f && std::fabs(out.x) < 0.6f))
        _yaw = (out.z > 0 ? 0.0f : PI) + (out.x * out.z >= 0 ? 0.5f : -0.5f);
    else if (std::fabs(out.x) > 0.3f) _yaw = out.x > 0 ? PI / 2 : -PI / 2;
    else _yaw = 1;  // what sits in the middle, a driver such as this
}

void Workshop::frame(float) {
    if (_thing.empty() || _page->walks()) return;
    _stage->look(eye_place(), _middle);
    // In the middle of what the panel leaves free.
    Camera3D& eye = *_stage->camera;
    // Metres that one pixel covers at the distance of _middle: with _away 5, tangent 0.5 and 720
    // pixels, 2 * 5 * 0.5 / 720 = 0.007, so half the panel is about 1.1 m.
    const float pixel_m = 2 * _away * std::tan(eye.angle / 2) / std::max(picture().y, 1.0f);
    if (_panel->shown()) eye.set_position(eye.position() - eye.right() * (PANEL_PX / 2 * pixel_m));
    const Handle* handle = chosen();
    const bool tools = _panel->shown();  // pictures go without them
    _gizmo->set_visible(handle && tools);
    if (handle)
        _gizmo->place(*_stage->camera, gizmo_place(*handle), {!handle->place.empty(), !handle->turn.empty(), !handle->size.empty()});
    for (size_t i = 0; i < _marks.size(); ++i) {
        const bool seen = tools && i < _handles.size() && static_cast<int>(i) != _chosen;
        _marks[i]->set_visible(seen);
        if (!seen) continue;
        const Vec3 at(in_world(_handles[i], record_of(_whole, _handles[i]))[3]);
        _marks[i]->set_position(at);
        // Growing with the distance keeps a mark about equally large on the screen.
        _marks[i]->set_scale(glm::distance(at, _stage->camera->position()) * 0.007f);
    }
    if (View3D* preview = _page->preview()) preview->keep_shown();
    // Comes last because it overrides the camera set above.
    if (const Camera3D* shot = tools ? nullptr : _page->eye()) {  // a picture shows what players get
        eye.set_transform(shot->transform());
        eye.angle = shot->angle;
    }
}

Transform Workshop::gizmo_place(const Handle& handle) const {
    const Mat4 at = in_world(handle, record_of(_whole, handle));
    Mat3 axes(handle.frame);
    // The frame may carry scale, and quat_cast needs pure rotation, so each axis is brought to
    // length 1.
    for (int i = 0; i < 3; ++i) axes[i] = glm::normalize(axes[i]);
    return {Vec3(at[3]), glm::quat_cast(axes), Vec3(1)};
}

Vec2 Workshop::on_screen(int handle) const {
    const Handle& at = _handles[static_cast<size_t>(handle)];
    return _stage->camera->to_screen(Vec3(in_world(at, record_of(_whole, at))[3]), picture());
}

// --- the hand ---

bool Workshop::input(const InputEvent& event) {
    if (_page->walks()) return walk_input(event);
    using Kind = RawEvent::Kind;
    if (event.kind == Kind::key) return event.pressed && key(event);
    if (event.is_press(MouseButton::left)) return grab(event.position), true;
    // Clearing the whole drag also resets moved, so the next drag starts a new change.
    if (event.is_release(MouseButton::left)) return _drag = {}, true;
    if (event.kind == Kind::mouse_button && event.button == MouseButton::right) return _turns = event.pressed, true;
    if (event.kind == Kind::mouse_button && event.button == MouseButton::middle) return _slides = event.pressed, true;
    if (event.is_press(MouseButton::wheel_up)) return _away = std::max(_away * 0.9f, 0.2f), true;
    if (event.is_press(MouseButton::wheel_down)) return _away = std::min(_away * 1.1f, 400.0f), true;
    if (event.kind != Kind::mouse_move) return false;
    // A drag under way goes before turning and sliding, even if another button is held as well.
    if (_drag.part != Gizmo::Part::none) return drag(event.position), true;
    if (_turns) {
        _yaw -= event.motion.x * 0.008f;
        // Stops short of straight up or down, PI / 2 or about 1.57, where the view direction would
        // fall together with the upward axis.
        _pitch = clamp(_pitch + event.motion.y * 0.008f, -1.5f, 1.5f);
    } else if (_slides) {
        const Camera3D& eye = *_stage->camera;
        // Scaled by _away, so the picture follows the pointer at a like pace near and far: at 10 m
        // one pixel slides 0.012 m.
        _middle += (eye.up() * event.motion.y - eye.right() * event.motion.x) * (_away * 0.0012f);
    } else if (chosen()) {
        _gizmo->light_up(_gizmo->part_at(*_stage->camera, picture(), event.position));
    }
    return false;
}

// Only what the player does not use himself.
bool Workshop::walk_input(const InputEvent& event) {
    auto* input = tree()->service<Input>();
    if (event.is_press(Key::escape)) return input->set_mouse_mode(MouseMode::visible), true;
    if (event.is_press(Key::l)) return set_light(_light == "noon" ? "night" : "noon"), true;
    return false;
}

void Workshop::grab(Vec2 pointer) {
    // The gizmo of the chosen handle is tried before the marks, so a mark behind it does not take
    // the click.
    if (const Handle* handle = chosen()) {
        _drag.part = _gizmo->part_at(*_stage->camera, picture(), pointer);
        if (_drag.part != Gizmo::Part::none) {
            _drag.from = pointer;
            // A copy, since each put() during the drag refills _handles.
            _drag.handle = *handle;
            _drag.gizmo = gizmo_place(*handle);
            _drag.local = place_of(*handle, record_of(_whole, *handle));
            return;
        }
    }
    // The nearest handle closer than 14 pixels wins, the earlier one on a tie. A click on nothing
    // keeps the present choice.
    int nearest = -1;
    float least = MARK_NEAR_PX;
    for (int i = 0; i < static_cast<int>(_handles.size()); ++i)
        if (const float away = glm::distance(on_screen(i), pointer); away < least) least = away, nearest = i;
    if (nearest >= 0) choose(nearest);
}

void Workshop::drag(Vec2 pointer) {
    const Transform now = Gizmo::dragged(*_stage->camera, picture(), _drag.gizmo, _drag.part, _drag.from, pointer);
    // Each step is reckoned from the state at the grab, not from the last step, so rounding does
    // not pile up.
    const Quat turned = now.rotation * glm::inverse(_drag.gizmo.rotation), axes = _drag.gizmo.rotation;
    Transform local = _drag.local;
    const ModelInstance* body = _page->body();
    const bool lies = body && _drag.part == Gizmo::Part::middle && tree()->service<Input>()->held_shift();
    const auto spot = lies ? surface_at(*body, _stage->camera->ray(pointer, picture())) : std::nullopt;
    // A mere turn or scaling leaves the stored position exactly as it was, without a trip through
    // the inverse frame. If the ray misses the body, the gizmo's own position serves.
    if (spot || now.position != _drag.gizmo.position)
        local.position = transform_point(glm::inverse(_drag.handle.frame), spot.value_or(now.position));
    // Expresses the world turn in the gizmo's axes before it is applied to the local rotation.
    local.rotation = glm::normalize(glm::inverse(axes) * turned * axes * local.rotation);
    local.scale *= now.scale;
    // Passes false at the first step and true from then on, so put() looks for the twin just once.
    put(_drag.handle, local, std::exchange(_drag.moved, true));
}

bool Workshop::key(const InputEvent& event) {
    const Gui* gui = tree()->service<Gui>();
    // While someone types in a field, letters and Ctrl+Z belong to the text.
    if (gui && gui->typing()) return false;
    if (event.ctrl && event.is(Key::s)) return save(), true;
    if (event.ctrl && event.is(Key::z)) return event.shift ? redo() : undo(), true;
    if (event.ctrl && event.is(Key::y)) return redo(), true;
    if (event.is(Key::page_down)) return next(1), true;
    if (event.is(Key::page_up)) return next(-1), true;
    if (event.is(Key::l)) return set_light(_light == "noon" ? "night" : "noon"), true;
    if (event.is(Key::f)) return frame_thing(), true;
    if (event.is(Key::c)) return look_through(), true;
    if (event.is(Key::v)) return take_view(), true;
    if (event.is(Key::escape)) return choose(-1), true;
    if (!_fitting || !(event.is(Key::insert) || event.is(Key::erase))) return false;
    Json changed = entry();
    const Handle* handle = chosen();
    // The page edits the copy in changed; if it returns a complaint, the copy is dropped and the
    // entry stays as it was.
    const std::string wrong = event.is(Key::insert) ? _page->add(changed, handle)
        : handle                                    ? _page->remove(changed, *handle)
                                                    : "choose what is to go";
    if (!wrong.empty()) return say(wrong), true;
    _fitting->change(entry_key(), std::move(changed));
    // Adding or removing can shift the rows, so the old index might point at another handle.
    _chosen = -1;
    show();
    return true;
}
