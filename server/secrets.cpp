/*
 * Hashes passwords slowly with libsodium, and makes random session tokens with the keys to find
 * them by.
 */
#include "server/secrets.h"

#include <sodium.h>

namespace {

// Enough to make guessing dear, little enough that nobody else in town feels a neighbour sign in.
constexpr unsigned long long PASSES = 2;
constexpr size_t MEMORY = 19u << 20;

// Runs sodium_init at program start, before the functions below are needed.
[[maybe_unused]] const int READY = sodium_init();

std::string hex(const unsigned char* bytes, size_t count) {
    // libsodium also writes a closing zero: 32 bytes need 65 characters, and pop_back leaves 64.
    std::string text(count * 2 + 1, '\0');
    sodium_bin2hex(text.data(), text.size(), bytes, count);
    text.pop_back();
    return text;
}

}  // namespace

std::string hash_password(const std::string& password) {
    char hash[crypto_pwhash_STRBYTES];
    // Fails mostly for want of memory. The empty result fits no password.
    if (crypto_pwhash_str(hash, password.data(), password.size(), PASSES, MEMORY) != 0) return {};
    return hash;
}

bool password_fits(const std::string& password, const std::string& hash) {
    // Salt and cost are read from the hash itself, so older hashes still fit after PASSES or
    // MEMORY change.
    return !hash.empty() && crypto_pwhash_str_verify(hash.c_str(), password.data(), password.size()) == 0;
}

std::string new_token() {
    unsigned char bytes[32];
    randombytes_buf(bytes, sizeof bytes);
    return hex(bytes, sizeof bytes);
}

std::string token_key(std::string_view token) {
    unsigned char hash[32];
    crypto_generichash(hash, sizeof hash, reinterpret_cast<const unsigned char*>(token.data()), token.size(), nullptr, 0);
    return hex(hash, sizeof hash);
}
