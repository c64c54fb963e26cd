// A network made of answers that the test wrote down.
#pragma once

#include "base/files.h"
#include "net/http.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <map>

// An answer is copied into its call at the start, so a later change of the table reaches only
// later requests. The hold flag is read through the pointer, so it also stops calls already under
// way, and this object must outlive them.
struct FakeHttp : HttpMaker {
    struct Answer {
        int status = 200;
        std::string body;
    };
    std::map<std::string, Answer> answers;  // by the address up to its "?"
    Answer otherwise{404, ""};
    std::vector<HttpRequest> requests;
    bool hold = false;  // no request ends meanwhile

    struct Call : HttpCall {
        const FakeHttp* net;
        Answer answer;
        bool done() const override { return !net->hold; }
        int status() const override { return answer.status; }
        HttpFailure failure() const override {
            // Status 0 plays a broken line. Otherwise the hundreds decide: 200 / 100 is 2 and
            // passes, 404 / 100 is 4 and fails.
            if (answer.status == 0) return HttpFailure::transfer;
            return answer.status / 100 == 2 ? HttpFailure::none : HttpFailure::status;
        }
        std::string error() const override { return answer.status == 0 ? "no line" : ""; }
        const std::string& body() const override { return answer.body; }
        int64_t received() const override { return static_cast<int64_t>(answer.body.size()); }
        int64_t announced() const override { return received(); }
    };

    std::unique_ptr<HttpCall> start(HttpRequest request) override {
        // Without a "?" find gives npos, and substr then keeps the whole address.
        const auto found = answers.find(request.url.substr(0, request.url.find('?')));
        auto call = std::make_unique<Call>();
        call->net = this;
        call->answer = found == answers.end() ? otherwise : found->second;
        // The file is written at once, even while calls are held and also for a refusal: a 404
        // with a text leaves that text in the file.
        if (!request.to_file.empty()) EXPECT_TRUE(write_file(request.to_file, call->answer.body));
        requests.push_back(std::move(request));
        return call;
    }
};

// Folders of its own for settings and packaged data. Never the same twice: archives stay mounted by their path.
struct FolderFixture {
    static inline int count = 0;
    // The process number keeps test programs running side by side apart, the counter the fixtures
    // within one.
    const std::string root = testing::TempDir() + "tb_common" + std::to_string(getpid()) + "_" + std::to_string(++count) + "/";
    FolderFixture() {
        remove_folder(root);
        // Only the data folder is made here. Whoever writes below the user folder has it made on
        // the way.
        make_folders(root + "data");
        set_user_folder(root + "user");
        set_data_folder(root + "data");
    }
    ~FolderFixture() {
        remove_folder(root);
        set_data_folder("data");
    }
};
