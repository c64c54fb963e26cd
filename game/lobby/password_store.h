// Where a remembered password lies: in the system's own keyring, one for each account name, and nowhere else.
// Where there is no keyring (the browser, a machine without one) nothing is kept and nothing is found.
#pragma once

#include "base/function.h"

#include <memory>
#include <string>

class PasswordStore {
public:
    virtual ~PasswordStore() = default;
    // Answers later, on the main thread; with "" when there is none. A keyring may ask the player first.
    virtual void read(const std::string& username, Callback<void(const std::string&)> found) {}
    virtual void write(const std::string& username, const std::string& password) {}  // "" removes it
};

std::unique_ptr<PasswordStore> system_password_store();
