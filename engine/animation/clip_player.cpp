/*
 * Plays one clip at a time on a figure and writes the result into its pose. add_library() maps a
 * model's bones to the figure's by name, play() picks a clip by "library/clip", advance() moves
 * the time and write() samples the tracks at that time. A change of clip is eased by keeping a
 * copy of the last pose and mixing it with the new clip for a moment. The clip tables are shared
 * between players, while time, state and blend belong to each player.
 */
#include "engine/animation/clip_player.h"

#include <algorithm>
#include <map>

// The clips of one library by their keys. One for all figures that use it.
struct ClipTable {
    // Keeps the model alive with the table, so its address, which is part of the key in
    // table_of(), cannot pass to another model while the table lives.
    ModelPtr model;
    std::map<std::string, std::shared_ptr<const Clip>, std::less<>> by_key;
};

namespace {

constexpr float LONGEST_BLEND_S = 0.15f;

std::shared_ptr<const ClipTable> table_of(const std::string& name, const ModelPtr& model) {
    // Weak entries: a table lives as long as some player holds it, and an expired slot is simply
    // filled again.
    static std::map<std::pair<std::string, const Model*>, std::weak_ptr<const ClipTable>> known;
    auto& slot = known[{name, model.get()}];
    if (auto table = slot.lock()) return table;
    auto table = std::make_shared<ClipTable>();
    table->model = model;
    for (const auto& clip : model->clips)
        if (clip) table->by_key.emplace(name + "/" + clip->name, clip);
    slot = table;
    return table;
}

// The keys around a moment: the first of them, and how far it lies toward the next.
struct Between {
    size_t key;
    float share;
};
Between look_up(const std::vector<float>& times, float time, float length) {
    const size_t count = times.size();
    if (count < 2 || time <= times.front()) return {0, 0};
    if (time >= times.back()) return {count - 1, 0};
    // Most clips are sampled evenly, so the guess is right or next to it.
    size_t i = std::min(count - 2, static_cast<size_t>(time / length * static_cast<float>(count - 1)));
    while (i > 0 && times[i] > time) --i;
    while (times[i + 1] <= time) ++i;
    const float span = times[i + 1] - times[i];
    return {i, span > 0 ? (time - times[i]) / span : 0};
}

Vec3 mix(const std::vector<Vec3>& values, const Between& at) {
    return at.share > 0 ? lerp(values[at.key], values[at.key + 1], at.share) : values[at.key];
}

Quat mix(const Quat& a, const Quat& b, float share) {
    // A quaternion and its negative are the same turn; flipping the sign when the dot product is
    // negative takes the shorter way round.
    const float side = glm::dot(a, b) < 0 ? -share : share;
    const Quat q(a.w * (1 - share) + b.w * side, a.x * (1 - share) + b.x * side, a.y * (1 - share) + b.y * side,
                 a.z * (1 - share) + b.z * side);
    // A weighted sum of two unit quaternions is generally shorter than 1 and must be brought back
    // to that length.
    return q * (1 / std::sqrt(glm::dot(q, q)));
}

// Keys and values must pair up, since one index serves both, and look_up() reads the first time
// without asking whether there is one.
bool fits(const std::vector<float>& times, size_t values) { return !times.empty() && times.size() == values; }

// current() returns a reference, so its answer while nothing runs needs a string that outlives the
// call.
const std::string NONE;

}  // namespace

ClipPlayer::ClipPlayer(const Skeleton& skeleton) : _skeleton(&skeleton) {}
ClipPlayer::~ClipPlayer() = default;

bool ClipPlayer::add_library(std::string name, ModelPtr model) {
    if (!model || has_library(name)) return false;
    auto library = std::make_unique<Library>();
    // Must come before the name is moved away, as the table's keys are built from it.
    library->clips = table_of(name, model);
    library->name = std::move(name);
    // Tracks number their bones as the model does; this list translates those numbers into the
    // figure's, once per library instead of once per frame.
    for (const Bone& bone : model->skeleton.bones) library->bones.push_back(_skeleton->find(bone.name));
    _libraries.push_back(std::move(library));
    return true;
}

bool ClipPlayer::has_library(std::string_view name) const {
    return std::any_of(_libraries.begin(), _libraries.end(), [&](const auto& l) { return l->name == name; });
}

std::vector<std::string> ClipPlayer::clip_names(std::string_view name) const {
    std::vector<std::string> names;
    for (const auto& library : _libraries)
        if (library->name == name)
            for (const auto& [key, clip] : library->clips->by_key) names.push_back(clip->name);
    return names;
}

// The first library that has the key wins. The pointers stay good while libraries are added,
// because each Library has its own allocation.
ClipPlayer::Found ClipPlayer::find(std::string_view key) const {
    for (const auto& library : _libraries)
        if (const auto found = library->clips->by_key.find(key); found != library->clips->by_key.end())
            return {library.get(), found->second.get()};
    return {};
}

float ClipPlayer::length_of(std::string_view key) const {
    const Found found = find(key);
    return found.clip ? found.clip->length : 0;
}

bool ClipPlayer::play(std::string_view key, const PlayClip& how) {
    const Found found = find(key);
    if (!found.clip) return false;
    _now = found;
    _key = key;
    _loops = how.loop == ClipLoop::always;
    _speed = how.speed;
    // Played backward without a start, a clip begins at its end: speed -1 and from 0 on a clip of
    // 2 s start at 2.
    _time = how.speed < 0 && how.from <= 0 ? found.clip->length : clamp(how.from, 0.0f, found.clip->length);
    // Before the first write() there is no pose to ease from, so the clip then shows at once.
    _blend_s = _blend_left = _wrote ? clamp(how.blend_s, 0.0f, LONGEST_BLEND_S) : 0;
    // Only marks the old pose for copying; the next write() does it, before it overwrites the
    // pose.
    _leaving = _blend_left > 0;
    _state = State::runs;
    return true;
}

void ClipPlayer::stop() { _state = State::idle; }
void ClipPlayer::pause() {
    if (_state == State::runs) _state = State::paused;
}
void ClipPlayer::resume() {
    if (_state == State::paused) _state = State::runs;
}
const std::string& ClipPlayer::current() const { return playing() ? _key : NONE; }

void ClipPlayer::jump_to(float seconds) {
    if (!_now.clip) return;
    _time = clamp(seconds, 0.0f, _now.clip->length);
    // A jump shows its moment directly, without easing.
    _blend_left = 0;
    if (_state == State::over) _state = State::runs;
}

bool ClipPlayer::advance(float delta_s) {
    // A paused or stopped clip still reports a change while a blend is left, so that the easing
    // can finish. State::runs is entered only with a clip, hence no check for one below.
    if (_state != State::runs || !finite(delta_s * _speed)) return _blend_left > 0;
    const float length = _now.clip->length;
    _time += delta_s * _speed;
    if (_time >= 0 && _time < length) return true;
    if (_loops) {
        // Keeps what ran over: with a length of 2, 2.3 becomes 0.3, and -0.3 becomes 1.7 when
        // playing backward.
        _time = length > 0 ? positive_mod(_time, length) : 0;
        return true;
    }
    _time = clamp(_time, 0.0f, length);
    // Set before the signal, or it would undo the state of a clip that a listener starts.
    _state = State::over;
    const std::string ended = _key;  // a listener may start the next clip
    finished.emit(ended);
    return true;
}

void ClipPlayer::write(Pose& pose, float delta_s) {
    if (!_now.clip) return;
    if (std::exchange(_leaving, false)) _from.assign(pose.locals(), pose.locals() + pose.bone_count());
    // A clip need not move every bone; without this reset, bones it leaves out would keep the
    // turns of the clip before.
    for (int i = 0; i < pose.bone_count(); ++i) pose.locals()[i] = pose.rest(i);
    // look_up() divides by the length, which may be 0 for a clip of a single pose.
    const float length = std::max(_now.clip->length, 1e-6f);
    // Tracks of one clip mostly share their moments: looked up once.
    const float* known = nullptr;
    size_t known_count = 0;
    Between at{0, 0};
    auto moment = [&](const std::vector<float>& times) {
        // Times count as the same when their number and their first, middle and last values agree,
        // which is cheaper than comparing them all.
        const bool same = known && times.size() == known_count && times.front() == known[0] && times.back() == known[known_count - 1] &&
            times[known_count / 2] == known[known_count / 2];
        if (!same) at = look_up(times, _time, length);
        known = times.data();
        known_count = times.size();
        return at;
    };
    for (const BoneTrack& track : _now.clip->tracks) {
        const int bone = track.bone >= 0 && track.bone < static_cast<int>(_now.library->bones.size()) ? _now.library->bones[track.bone]
                                                                                                      : -1;
        // Skips bones that the figure lacks. A list given to keep_at_rest() must reach every bone
        // that a track can name, as it is indexed unchecked.
        if (bone < 0 || (!_at_rest.empty() && _at_rest[bone])) continue;
        Transform& t = pose.locals()[bone];
        if (fits(track.rotation_times, track.rotations.size())) {
            const Between b = moment(track.rotation_times);
            t.rotation = b.share > 0 ? mix(track.rotations[b.key], track.rotations[b.key + 1], b.share) : track.rotations[b.key];
        }
        if (fits(track.position_times, track.positions.size())) t.position = mix(track.positions, moment(track.position_times));
        if (fits(track.scale_times, track.scales.size())) t.scale = mix(track.scales, moment(track.scale_times));
    }
    if (_blend_left > 0 && _from.size() == static_cast<size_t>(pose.bone_count())) {
        _blend_left = std::max(0.0f, _blend_left - delta_s);
        // _blend_s is above 0 here, as _blend_left starts equal to it and only shrinks. With 0.05
        // of 0.1 s left the share is 0.5; with nothing left it is 1, the clip alone.
        const float share = smoothstep(0, 1, 1 - _blend_left / _blend_s);
        for (int i = 0; i < pose.bone_count(); ++i) {
            Transform& t = pose.locals()[i];
            t.position = lerp(_from[i].position, t.position, share);
            t.rotation = mix(_from[i].rotation, t.rotation, share);
            t.scale = lerp(_from[i].scale, t.scale, share);
        }
    }
    pose.changed();
    _wrote = true;
}
