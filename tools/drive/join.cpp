// `join`: from wherever the client is into the world, through the lobby's own controls.
#include "tools/drive/script.h"

std::string Drive::join(const Command& c) {
    return "the lobby is missing";
}
