// WordRoom: what words over the world take of the picture, so that others keep off them. Made anew whenever somebody asks,
// of the texts that are shown in one or more groups: `standing_words` are names and what a place offers, `brief_words`
// those that are only there where they find room, `covers_world` panels on the screen that would lie over them,
// `covers_words` the smaller things there that nothing but words gives way to: the buttons for thumbs, the task's bubble.
#pragma once

#include "base/id.h"
#include "base/math.h"

#include <initializer_list>
#include <vector>

class Camera3D;
class Control;
class Label3D;
class SceneTree;

Vec2 size_of_words(const Label3D& words);  // metres

class WordRoom {
public:
    WordRoom(SceneTree& tree, const Camera3D& eye, std::initializer_list<Id> groups);
    // For words of that size around a place. False: others stand before it.
    bool take(const Vec3& middle, const Vec2& size_m);
    // For words that stand on a place, or above it where others do: so many metres above it.
    float take_above(const Vec3& foot, const Vec2& size_m);

private:
    struct Seen {  // for each metre of distance
        float x, wide, low, high, away;
        bool covers(const Seen& other) const;
    };
    Seen seen(const Vec3& foot, const Vec2& size_m) const;
    void take_panel(const Control& panel, const Camera3D& eye);

    Mat4 _to_eye;
    Vec3 _up;
    std::vector<Seen> _taken;
};
