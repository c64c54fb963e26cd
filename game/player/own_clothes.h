// The clothes that everybody has: parts of a figure's body, which a dye colours as it does bought ones.
#pragma once

#include "engine/models/model.h"
#include "records/looks.h"

#include <string_view>

// Which dye a part of the body takes; none for what is no shirt and no trousers.
Id Appearance::*dye_of(std::string_view part);
// These parts alone, without a colour of their own. Made once for each body.
ModelPtr bleached_clothes(const Model& body);
