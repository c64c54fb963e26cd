// Pictures whose pixels may go once a texture was made of them. Who reads pixels that somebody may have let go brings
// them back first. On the main thread.
#pragma once

#include "engine/models/model.h"

#include <memory>
#include <string>

// Read from this file, and if need be again; without one they are gone for good: for what one texture is made of.
std::shared_ptr<const Image> with_pixels_to_go(std::shared_ptr<Image> image, std::string path = {});

// Of other pictures they stay.
void let_pixels_go(const std::shared_ptr<const Image>& image);
void bring_pixels_back(const std::shared_ptr<const Image>& image);
