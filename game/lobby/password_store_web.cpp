/*
 * Hands out the base store, whose read and write do nothing.
 */
#include "game/lobby/password_store.h"

std::unique_ptr<PasswordStore> system_password_store() { return std::make_unique<PasswordStore>(); }
