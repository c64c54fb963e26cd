// Billboard: a face that shows four pictures, one after the other. It hangs in the frame of a model; places with the setting
// "shows": "billboard" get one.
#pragma once

#include "engine/render/model_instance.h"

#include <string>
#include <vector>

class Billboard : public ModelInstance {
public:
    static const std::vector<std::string> PICTURES;

    explicit Billboard(std::vector<std::string> pictures = PICTURES, float seconds_each = 8);
    int picture() const { return _at; }

private:
    void ready() override;
    void show_next();

    std::vector<std::string> _pictures;
    float _seconds;
    int _at = -1;
};
