// What is done to a finished picture: shade in corners, glow around bright things, richness, and its true size.
#pragma once

#include "engine/render/environment.h"
#include "engine/render/target.h"

#include "base/math.h"

class Post {
public:
    ~Post();
    // From `scene` into `frame`. `shade` and `glow` say whether the machine may.
    void draw(const Target& scene, GLuint frame, IVec2 size, const Environment& e, const Mat4& projection, bool shade, bool glow);
    static bool changes(const Environment& e) { return e.brightness != 1 || e.contrast != 1 || e.saturation != 1; }

private:
    enum Step { FINISHED, BRIGHT_ONLY, BLURRED, SHADED };
    GLuint program(Step step);
    GLuint _programs[4] = {}, _array = 0;
    Target _glow[2], _corners[2];
};
