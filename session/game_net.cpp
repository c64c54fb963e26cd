#include "session/game_net.h"
