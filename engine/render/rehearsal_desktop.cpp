/*
 * Two threads, each with a context of its own, draw once with every shader use they take from a
 * shared list. The game's side adds to that list through over() and expect(); a thread marks a
 * piece as begun, draws it without the lock, and then notes the time from which it counts as over.
 * The stage with its textures is built when work begins and dropped after a quiet while. At the
 * end a flag is set, both threads are woken, and they are joined before the shared state goes.
 */
#include "engine/render/rehearsal.h"

#include "base/time.h"
#include "engine/render/beside.h"
#include "engine/render/gpu.h"
#include "engine/render/shadow_maps.h"
#include "engine/render/sky.h"
#include "engine/render/target.h"

#ifdef __linux__
#include <sys/resource.h>
#include <unistd.h>
#endif

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace {

// One triangle, and pictures of the kinds that the game's surfaces have.
class Stage {
public:
    // Needs its context current on this thread, as does the destructor. Units 1, 3, 4, 5 and 7 are
    // bound here for good; only 0 and 2 are bound anew for each surface. `skies` is only a view,
    // so its array must outlive the stage.
    explicit Stage(std::span<const Environment> skies) : _skies(skies) {
        auto triangle = std::make_shared<MeshData>();
        triangle->positions = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
        triangle->indices = {0, 1, 2};
        triangle->finish();
        _triangle = triangle;
        _meshes.set_instances({InstanceData{}});
        glGenBuffers(1, &_frame_block);
        const FrameBlock block{};
        glBindBuffer(GL_UNIFORM_BUFFER, _frame_block);
        glBufferData(GL_UNIFORM_BUFFER, sizeof block, &block, GL_STATIC_DRAW);
        glBindBufferBase(GL_UNIFORM_BUFFER, 0, _frame_block);

        // Bit 0 makes the width odd, bit 1 the height: 1 is 3 x 2, 2 is 2 x 3. `use.odd` picks
        // from these four.
        for (int odd = 0; odd < 4; ++odd) {
            Image image{odd & 1 ? 3 : 2, odd & 2 ? 3 : 2, {}};
            image.rgba.resize(size_t(image.width) * image.height * 4);
            _pictures[odd] = GpuTextures::upload(image, true, true);
        }
        _picture.fit(16, 16, 0);
        _lamp_light.fit(16, 16, 0);
        glActiveTexture(GL_TEXTURE7);
        glBindTexture(GL_TEXTURE_2D, _lamp_light.color());
        glActiveTexture(GL_TEXTURE1);
        glBindTexture(GL_TEXTURE_2D, _pictures[0]);
        glActiveTexture(GL_TEXTURE4);
        glBindTexture(GL_TEXTURE_2D, _pictures[0]);
        GLuint textures[3];
        glGenTextures(3, textures);
        _shadow = textures[0], _skins = textures[1], _ground = textures[2];
        glActiveTexture(GL_TEXTURE2);
        glBindTexture(GL_TEXTURE_2D, _shadow);
        shape_shadow_map(16, 16);
        glGenFramebuffers(1, &_shadow_frame);
        glBindFramebuffer(GL_FRAMEBUFFER, _shadow_frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, _shadow, 0);
        glActiveTexture(GL_TEXTURE3);
        glBindTexture(GL_TEXTURE_2D, _skins);
        shape_skin_table(1);
        glActiveTexture(GL_TEXTURE5);
        glBindTexture(GL_TEXTURE_2D_ARRAY, _ground);
        shape_layer_stack(2, 2, 1);
        glDepthFunc(GL_LEQUAL);
        glEnable(GL_CULL_FACE);
    }
    ~Stage() {
        glDeleteTextures(4, _pictures);
        const GLuint textures[] = {_shadow, _skins, _ground};
        glDeleteTextures(3, textures);
        glDeleteFramebuffers(1, &_shadow_frame);
        glDeleteBuffers(1, &_frame_block);
    }

    // What was drawn once is of no more use here: the driver keeps it for the others.
    void draw(const ShaderUse& use) {
        if (use.flags & SKY) {
            draw_sky(use.in_window);
        } else {
            draw_surface(use);
            // Waits until the drawing is truly done; otherwise the time taken around draw() would
            // miss work that the driver puts off.
            glFinish();
            _programs.forget_before(1);
        }
    }

private:
    // Draws each sky given, by day and with stars, over a single far hill.
    void draw_sky(bool in_window) {
        auto hill = std::make_shared<FarLand>();
        for (const Vec3& corner : {Vec3(1000, 0, 0), Vec3(1000, 0, 1), Vec3(1001, 0, 1), Vec3(1001, 9, 0)})
            hill->corners.push_back({corner, Vec3(0, 1, 0), Vec3(1)});
        hill->cells = {{0, 1, 2, 3}};
        hill->peaks = {{{1000, 0}, 9, 9}};
        Sky sky(16);
        for (const Environment& e : _skies) {
            sky.renew(e, 0, false);
            sky.begin(e, _textures, {Mat4(1), Mat4(1), Vec3(0, 1, 0), 0, {64, 64}, true, in_window, hill});
            bind(in_window);
            sky.draw(e);
        }
        glFinish();
    }
    void bind(bool window) const {
        if (window) glBindFramebuffer(GL_FRAMEBUFFER, 0);
        else _picture.bind();
    }
    void draw_surface(const ShaderUse& use) {
        const Program& program = _programs.get(use);
        // Nothing to draw with, but rehearse() still gives the piece its time, so nobody waits for
        // it forever.
        if (!program.name) return;
        const bool shadow = use.flags & DEPTH_ONLY;
        glActiveTexture(GL_TEXTURE2);
        // While the shadow map is drawn into, it must not be bound for reading as well.
        glBindTexture(GL_TEXTURE_2D, shadow ? 0 : _shadow);
        if (shadow) glBindFramebuffer(GL_FRAMEBUFFER, _shadow_frame);
        else bind(use.in_window);
        glUseProgram(program.name);
        set_blending(use.blend);
        set_depth(use.depth);
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, _pictures[use.odd]);
        _meshes.draw(_meshes.get(_triangle), 0, 3, 0, 1);
    }

    Programs _programs;
    GpuMeshes _meshes;
    GpuTextures _textures;
    const std::span<const Environment> _skies;
    MeshPtr _triangle;
    Target _picture, _lamp_light;
    GLuint _pictures[4] = {}, _shadow = 0, _shadow_frame = 0, _skins = 0, _ground = 0, _frame_block = 0;
};

}  // namespace

// `lock` guards the pieces and both flags. The skies are written before the threads start and only
// read afterwards. Pieces are never removed, but adding one may move them all, so a pointer or
// reference to one holds only as long as the lock.
struct Rehearsal::Work {
    struct Piece {
        ShaderUse use;
        bool wanted = false, begun = false;  // wanted now, not only expected
        double over_ms = INFINITY;
    };
    static constexpr std::chrono::seconds IDLE{4};
    // The driver writes to the disk a moment later. What was made anew is larger, and others are written before it: whoever
    // draws too soon makes it once more, in a tenth of a second.
    static constexpr double SOON_MS = 20, MADE_ANEW_MS = 25, WRITING_MS = 400;

    Beside places[2] = {Beside(false), Beside(false)};  // each with a thread
    Environment skies[2];                               // by day and by night
    std::thread threads[2];
    std::mutex lock;
    std::condition_variable news;
    std::vector<Piece> pieces;
    const Stopwatch clock;
    bool ended = false, failed = false;

    // Call with the lock held. An unknown use is added and one thread woken, enough for one piece.
    // `wanted` can only rise: a later call with false does not take it back.
    Piece& piece(const ShaderUse& use, bool wanted) {
        auto it = std::find_if(pieces.begin(), pieces.end(), [&](const Piece& p) { return p.use.key() == use.key(); });
        if (it == pieces.end()) {
            it = pieces.insert(it, Piece{use});
            news.notify_one();
        }
        it->wanted |= wanted;
        return *it;
    }

    // The first wanted piece not yet begun, else the first expected one. With A expected, B and C
    // wanted, A is found, B replaces it, and C does not replace B.
    Piece* next() {
        Piece* found = nullptr;
        for (Piece& piece : pieces)
            if (!piece.begun && (!found || (piece.wanted && !found->wanted))) found = &piece;
        return found;
    }
    void run(Beside& place) {
#ifdef __linux__
        setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()), 10);  // the game itself comes first
#endif
        programs_stay = false;
        std::unique_lock guard(lock);
        for (bool first = true; !ended && !failed; first = false) {  // at first they enter unasked, while the game itself begins
            // After the first round a thread sleeps until there is work; each waking goes back to
            // the loop's test, so one without cause does no harm.
            if (!first && !next()) {
                news.wait(guard);
                continue;
            }
            guard.unlock();
            const bool inside = place.enter();
            if (inside) rehearse(guard);
            place.leave();
            guard.lock();
            // Without a context nothing can be rehearsed: over() then says yes to everything, and
            // the game draws without waiting.
            failed |= !inside;
        }
    }
    // Until nothing has come for a while: the stage takes some megabytes.
    void rehearse(std::unique_lock<std::mutex>& guard) {
        // Built before the lock is taken and destroyed after it is given back, so neither holds up
        // the game's calls. The context is still current then, for run() leaves it only
        // afterwards.
        Stage stage(skies);
        guard.lock();
        while (!ended) {
            Piece* piece = next();
            if (!piece) {
                // Asks once more after the timeout: a piece that came at the last moment is still
                // drawn on this stage.
                if (news.wait_for(guard, IDLE) == std::cv_status::timeout && !next()) break;
                continue;
            }
            // Marked under the lock, so the other thread passes it by. The use is copied because
            // `piece` may be stale once the lock is gone.
            piece->begun = true;
            const ShaderUse use = piece->use;
            guard.unlock();
            const Stopwatch watch;
            stage.draw(use);
            // A draw of 100 ms was made anew and counts as over 400 ms later; one of 3 ms after 20
            // ms.
            const double wait_ms = watch.ms() > MADE_ANEW_MS ? WRITING_MS : SOON_MS;
            guard.lock();
            // Looked up again by its key, since the list may have moved meanwhile.
            this->piece(use, false).over_ms = clock.ms() + wait_ms;
        }
        guard.unlock();
    }
};

std::unique_ptr<Rehearsal> Rehearsal::begin() {
    auto work = std::make_unique<Work>();
    work->skies[1].sky_look.star_density = 150;
    // The plain pointer stays good when `work` is moved, as only its owner changes, and the
    // destructor joins the threads before the Work goes.
    for (int i = 0; i < 2; ++i) work->threads[i] = std::thread([w = work.get(), i] { w->run(w->places[i]); });
    return std::unique_ptr<Rehearsal>(new Rehearsal(std::move(work)));
}

Rehearsal::Rehearsal(std::unique_ptr<Work> work) : _work(std::move(work)) {}

Rehearsal::~Rehearsal() {
    {
        std::lock_guard guard(_work->lock);
        _work->ended = true;
        // Both may be asleep. A thread in the middle of a draw finishes that first, and join waits
        // for it.
        _work->news.notify_all();
    }
    for (std::thread& thread : _work->threads) thread.join();
}

// The first question adds the use and gets false, its time being INFINITY; ask again later.
bool Rehearsal::over(const ShaderUse& use) {
    std::lock_guard guard(_work->lock);
    return _work->failed || _work->piece(use, true).over_ms <= _work->clock.ms();
}

void Rehearsal::expect(const ShaderUse& use) {
    std::lock_guard guard(_work->lock);
    _work->piece(use, false);
}
