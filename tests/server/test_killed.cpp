/*
 * Kills a server at a random moment, a hundred times over, and checks that what it had answered is
 * still in its folder. A forked child stores rising numbers through a guest and writes each to a
 * pipe after the answer; the parent reads the pipe, opens the same folder and asks which number
 * was kept. The next round goes on from there.
 */
#include "tests/server/town.h"

#include "base/files.h"
#include "base/random.h"

#include <sys/wait.h>
#include <unistd.h>
#include <csignal>

namespace {

// Answers one request after the other, and says the number of each answer once it is out.
[[noreturn]] void answer_until_killed(const std::string& folder, const std::string& sign_in, int64_t number, int told) {
    auto server = open_town({.folder = folder});
    Guest ana(*server);
    ana.say(sign_in);
    for (;;) {
        const std::string next = std::to_string(number + 1);
        if (ana.ask(R"({"op":"newspaper_read","msg":")" + next + "\"}", "newspaper_ok")["newspaper_last_read"].text() != next) _exit(1);
        ++number;
        // Told only after the answer, so a kill between the two leaves a number that was kept but
        // not told.
        if (write(told, &number, sizeof number) != sizeof number) _exit(1);
    }
}

}  // namespace

TEST(Killed, NothingThatWasAnsweredIsLost) {
    const OwnFolder own("killed");
    const std::string& folder = own.path;
    std::string sign_in;
    {
        auto server = open_town({.folder = folder});
        Guest ana(*server);
        ana.join("Ana");
        sign_in = R"({"op":"resume","token":")" + ana.last("auth_ok")["token"].text() + "\"}";
    }
    Random draws(3);
    int64_t answered = 0;
    for (int round = 0; round < 100; ++round) {
        int pipes[2];
        ASSERT_EQ(pipe(pipes), 0);
        const pid_t child = fork();
        if (child == 0) answer_until_killed(folder, sign_in, answered, pipes[1]);
        // While the parent holds this end open, the reading below would wait forever instead of
        // ending with the child.
        close(pipes[1]);
        int64_t number = 0;
        ASSERT_EQ(read(pipes[0], &number, sizeof number), static_cast<ssize_t>(sizeof number));  // it answers
        usleep(static_cast<useconds_t>(draws.between(0, 20000)));
        kill(child, SIGKILL);
        // The child must be gone before the parent opens its folder.
        waitpid(child, nullptr, 0);
        do answered = std::max(answered, number);
        while (read(pipes[0], &number, sizeof number) == static_cast<ssize_t>(sizeof number));
        close(pipes[0]);

        auto server = open_town({.folder = folder});
        Guest ana(*server);
        const int64_t kept = std::atoll(ana.ask(sign_in, "welcome")["newspaper_last_read"].text().c_str());
        // If 57 was the last number told, 57 or 58 may be kept; 56 would be a loss.
        ASSERT_TRUE(kept == answered || kept == answered + 1) << "kept " << kept << ", answered " << answered << " in round " << round;
        answered = kept;
    }
    EXPECT_GT(answered, 200);
}
