// A smaller copy of a picture: each pixel is the mean of what it covers, weighted by alpha so that no dark rim appears.
#pragma once

#include "engine/models/model.h"

Image scaled_down(const Image& image, int width, int height);
