// DogFigure: how a dog looks: its bones and clips, the legs in time with its speed, a head that follows a face, and its
// bark. It decides nothing. Its origin is at the feet, its front is +z.
#pragma once

#include "engine/animation/rig.h"
#include "rules/animals.h"

class SoundPlayer3D;

class DogFigure : public Node3D {
public:
    explicit DogFigure(const PetCatalog::PetDef& def);

    void stride(float speed, float delta_s);      // m/s over the ground; stands at 0
    void swim(bool afloat) { _afloat = afloat; }  // head up and haunches down, its legs never still
    // Once, or for as long as nothing else is played; lowered by so many metres. stride() does not cut it off.
    void play(const char* clip, bool loop = false, float lowered = 0);
    void stand();                                              // ends what was played
    void romp(const Vec3& offset, const Vec3& angles);         // hops, wags and nods of the whole body
    void bark();                                               // the sound; never twice at the same pitch
    void look_at(const Vec3* face);                            // in the world; nullptr: straight ahead
    void set_detail(int divider) { _rig->set_rate(divider); }  // see Rig::set_rate

private:
    class Neck;
    void keep(const char* clip, float speed);
    void hold_body();

    Rig* _rig;
    Neck* _neck;
    SoundPlayer3D* _voice;
    Vec3 _offset{0}, _angles{0};
    float _lowered = 0, _lower_to = 0, _reared = 0, _last_pitch = 1, _scale;
    enum class Legs : uint8_t { stand, walk, run } _legs = Legs::stand;
    bool _playing = false, _afloat = false;
    std::string _bark;
};
