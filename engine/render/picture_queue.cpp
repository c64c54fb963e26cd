/*
 * Takes small pictures on a few reused stages, each a view with a world of its own. take() files a
 * request and wakes frame(), which builds the stages at first use, hands free ones the next
 * request and sleeps once nothing is waiting or being drawn. begin() clears and arranges a stage;
 * the picture's callback frees it again.
 */
#include "engine/render/picture_queue.h"

#include "engine/render/environment.h"

#include <algorithm>

PictureQueue::PictureQueue(std::string name, int stages) : Node(std::move(name)), _stage_count(std::max(stages, 1)) {}

void PictureQueue::take(Node* owner, int side, Arrange arrange, Done done, int priority) {
    // Goes before the first of lower priority, so equals keep their order: with 5, 0, 0 waiting, a
    // 3 comes second and another 0 last.
    const auto place = std::find_if(_wanted.begin(), _wanted.end(), [priority](const Wanted& w) { return w.priority < priority; });
    _wanted.insert(place, Wanted{Weak<Node>(owner), clamp(side, 8, 1024), std::move(arrange), std::move(done), priority});
    run_frames();
}

int PictureQueue::waiting() const {
    const auto busy = std::count_if(_stages.begin(), _stages.end(), [](const auto& stage) { return stage->busy; });
    return static_cast<int>(_wanted.size()) + static_cast<int>(busy);
}

void PictureQueue::frame(float) {
    while (static_cast<int>(_stages.size()) < _stage_count) {
        auto stage = std::make_unique<Stage>();
        stage->view = add<View3D>(128, 128);
        stage->view->set_when(View3D::When::never);
        stage->view->clear_background = true;
        auto* air = stage->view->world().add<Environment>();
        air->sky = SkyKind::clear;
        air->fog = false;
        _stages.push_back(std::move(stage));
    }
    bool busy = false;
    for (auto& stage : _stages) {
        while (!_wanted.empty() && !_wanted.front().owner) _wanted.pop_front();
        if (!stage->busy && !_wanted.empty()) {
            Wanted next = std::move(_wanted.front());
            _wanted.pop_front();
            begin(*stage, std::move(next));
        }
        busy |= stage->busy;
    }
    if (!busy && _wanted.empty()) run_frames(false);
}

void PictureQueue::begin(Stage& stage, Wanted wanted) {
    stage.busy = true;
    View3D& view = *stage.view;
    view.set_size(wanted.side, wanted.side);
    view.camera().set_transform({});
    // What the last picture showed goes with its own small world of nodes; air and camera stay.
    for (Node* node = view.world().first_child(); node;) {
        // Read first, since a freed node may no longer lead to its sibling.
        Node* next = node->next_sibling();
        if (node != &view.camera() && !dynamic_cast<Environment*>(node)) node->free();
        node = next;
    }
    wanted.arrange(view.world(), view.camera());
    // The stage is released even if the owner is gone, and before done runs. Its reference stays
    // good because each stage has its own allocation, which growth of the list does not move.
    view.take_picture([&stage, owner = wanted.owner, done = std::move(wanted.done)](const Image& image) {
        stage.busy = false;
        if (owner) done(image);
    });
}
