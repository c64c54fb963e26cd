// Pictures of one size, put together.
#pragma once

#include "engine/models/model.h"

Image sheet_of(const std::vector<Image>& pictures, int columns);
Image half_as_large(const Image& picture);
