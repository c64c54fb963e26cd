/*
 * Draws many copies of a model through one InstanceStore for each of its parts that has a mesh. A
 * Copy is a group and a number, and that number means the same copy in every store of the group,
 * so each change has to go through all parts. Taken copies are hidden and their numbers reused, so
 * the stores do not shrink.
 */
#include "game/plots/copies.h"

#include "engine/render/instance_store.h"
#include "engine/resources/load.h"
#include "game/common/placing.h"

class Copies::Group {
public:
    Group(Node3D& under, const ModelPtr& model, const Material* material, bool casts_shadow) : bounds(model->bounds()) {
        for (int i = 0; i < static_cast<int>(model->parts.size()); ++i) {
            if (!model->parts[i].mesh) continue;
            auto* store = under.add<InstanceStore>(model->parts[i]);
            if (material) store->set_material(*material);
            DrawSettings settings = store->settings();
            settings.casts_shadow = casts_shadow;
            store->set_settings(settings);
            parts.push_back({store, place_in_model(*model, i)});
        }
    }
    // With 0, 1 and 2 given out and 1 taken back, the next call returns 1 and count stays 3. Only
    // when no number is free do all stores grow by one, which keeps them in step.
    int put(const Transform& place, const Color& tint) {
        int number = count;
        if (free.empty()) {
            for (const Part& part : parts) part.store->add_place(place * part.place, tint);
            ++count;
            return number;
        }
        number = free.back();
        free.pop_back();
        for (const Part& part : parts) {
            part.store->set_place(number, place * part.place);
            part.store->set_tint(number, tint);
            part.store->show(number, true);
        }
        return number;
    }

    struct Part {
        InstanceStore* store;
        Transform place;
    };
    std::vector<Part> parts;
    Box3 bounds;
    std::vector<int> free;  // hidden copies, to be used again
    int count = 0;
};

Copies::Copies(std::string name) : Node3D(std::move(name)) {}
// Defined here because the unique_ptr members need the whole Group to delete it, and the header
// only declares it.
Copies::~Copies() = default;

Copies::Group& Copies::model(const std::string& path, bool casts_shadow) {
    // casts_shadow counts only on the first call for a path; later calls get the group as it was
    // made.
    auto& group = _models[path];
    if (!group) group = std::make_unique<Group>(*this, load<Model>(path), nullptr, casts_shadow);
    return *group;
}

void Copies::give_way(Group& group, float detail) {
    for (const Group::Part& part : group.parts) {
        DrawSettings settings = part.store->settings();
        if (std::exchange(settings.gives_way, true)) return;
        settings.detail = detail;
        part.store->set_settings(settings);
    }
}

Copies::Group* Copies::find(uint64_t look) const {
    const auto found = _looks.find(look);
    return found == _looks.end() ? nullptr : found->second.get();
}

// Ask find first: a second add under the same look replaces the group, and every Copy of the old
// one would dangle.
Copies::Group& Copies::add(uint64_t look, const ModelPtr& model, const Material* material, bool casts_shadow) {
    return *(_looks[look] = std::make_unique<Group>(*this, model, material, casts_shadow));
}

Copy Copies::put(Group& group, const Transform& place, const Color& tint) {
    ++_count;
    return {&group, group.put(place, tint)};
}

void Copies::move(const Copy& copy, const Transform& place) {
    for (const Group::Part& part : copy.group->parts) part.store->set_place(copy.number, place * part.place);
}

// An empty Copy is ignored, and clearing it makes a second call harmless. A duplicate of the value
// must not be taken too, or its number would be free twice and go to two owners.
void Copies::take(Copy& copy) {
    if (!copy) return;
    for (const Group::Part& part : copy.group->parts) part.store->show(copy.number, false);
    copy.group->free.push_back(copy.number);
    --_count;
    copy = {};
}

const Box3& Copies::bounds(const Group& group) { return group.bounds; }
