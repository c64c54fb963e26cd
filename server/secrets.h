// Passwords and session tokens. Neither is ever stored or logged as it is.
#pragma once

#include <string>
#include <string_view>

std::string hash_password(const std::string& password);  // takes some 20 ms on purpose
bool password_fits(const std::string& password, const std::string& hash);
std::string new_token();                        // 256 random bits, as text
std::string token_key(std::string_view token);  // under which a session is kept
