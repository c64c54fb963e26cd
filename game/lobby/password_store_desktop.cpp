/*
 * Keeps passwords in the desktop keyring through libsecret, each call in a job of its own so that
 * a locked keyring does not hold up the game. The jobs hold copies of what they need and a share
 * of the cancellable, never the store itself, so they may outlive it.
 */
#include "game/lobby/password_store.h"

#include "base/jobs.h"
#include "base/log.h"

#include <libsecret/secret.h>

namespace {

const SecretSchema SCHEMA = {"com.tillbrook.Account", SECRET_SCHEMA_NONE, {{"username", SECRET_SCHEMA_ATTRIBUTE_STRING}}};

// Any call may wait until the player has unlocked the keyring, so a worker makes it. It is given up when the game ends.
class Keyring : public PasswordStore {
public:
    // Calls still under way end with an error, which note() logs.
    ~Keyring() override { g_cancellable_cancel(_end.get()); }

    void read(const std::string& username, Callback<void(const std::string&)> found) override {
        auto password = std::make_shared<std::string>();
        const JobPtr job = start_job([username, password, end = _end] {
            GError* error = nullptr;
            gchar* secret = secret_password_lookup_sync(&SCHEMA, end.get(), &error, "username", username.c_str(), nullptr);
            note(error);
            // Stays empty when there is none or the call failed, so found cannot tell the two
            // apart.
            if (secret) *password = secret;
            secret_password_free(secret);
        });
        // found is called from here, once the job is done, and not by the worker.
        job->on_done([password, found = std::move(found)]() mutable { found(*password); });
    }
    void write(const std::string& username, const std::string& password) override {
        if (username.empty()) return;
        start_job([username, password, end = _end] {
            GError* error = nullptr;
            if (password.empty()) secret_password_clear_sync(&SCHEMA, end.get(), &error, "username", username.c_str(), nullptr);
            else
                secret_password_store_sync(&SCHEMA, SECRET_COLLECTION_DEFAULT, "Tillbrook", password.c_str(), end.get(), &error, "username",
                                           username.c_str(), nullptr);
            note(error);
        });
    }

private:
    static void note(GError* error) {
        if (error) log_info("[login] the keyring: %s", error->message);
        g_clear_error(&error);
    }
    std::shared_ptr<GCancellable> _end{g_cancellable_new(), &g_object_unref};
};

}  // namespace

std::unique_ptr<PasswordStore> system_password_store() { return std::make_unique<Keyring>(); }
