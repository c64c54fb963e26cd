// TutorialNpc: the guide in the square. She waves at whoever comes near, turns to him and talks: first she shows him
// round his screen, then she says again what comes next. She stands at every place whose service is "guide".
#pragma once

#include "game/common/interactable.h"
#include "game/player/figure.h"

class Label3D;
class PlaceMakers;

class TutorialNpc : public Node3D, public Interactable {
public:
    TutorialNpc();

    bool try_interact() override;
    float interact_distance() const override { return 4.5f; }
    Vec3 interact_position() const override { return world_position(); }
    Text interact_prompt() const override { return "npc.guide.prompt"; }

private:
    enum class Doing : uint8_t { nothing, idling, waving, talking };
    void ready() override;
    void frame(float delta_s) override;
    void become(Doing doing);
    void say(const std::string& words);

    PlayerVisual* _figure;
    Label3D *_prompt, *_words;
    Doing _doing = Doing::nothing;
    float _talks_s = 0, _says_s = 0;  // so long she still talks, and her words are to be read
};

void add_guide(PlaceMakers& makers);
