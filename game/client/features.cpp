#include "game/client/client.h"

void add_services(Client& client) {}

void add_first_scene(Client& client) {}
