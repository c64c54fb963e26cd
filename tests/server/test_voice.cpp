// Voices reach those who stand near, and nobody is told of what did not fit.
#include "tests/server/town.h"

#include "base/text.h"

TEST(Voice, ReachesTheNearAndNoMoreThanCanBeHeard) {
    const auto server = open_town();
    Guest ana(*server), ben(*server), eva(*server), lobby(*server);
    std::vector<Json> ids;
    for (const auto& [who, name] : {std::pair{&ana, "ana"}, {&ben, "ben"}, {&eva, "eva"}, {&lobby, "leo"}})
        ids.push_back(who->join(name)["user_id"]);
    ana.stand(0, 0);
    // The limit of hearing has to lie between these two distances from ana, 27.9 and 28.1. The
    // lobby guest has joined too but never says where it stands.
    ben.stand(27.9, 0);
    eva.stand(28.1, 0);
    const auto frame = [](size_t size) { return R"({"op":"voice_chunk","voice_data":")" + base64(std::string(size, 'v')) + "\"}"; };
    for (const size_t size : {640, 1280}) {
        ana.heard.clear();
        ana.say(frame(size));
        // last() empties ben.heard, so the voice found here belongs to this size and cannot answer
        // for the next one.
        const Json heard = ben.last("voice_nearby");
        EXPECT_EQ(from_base64(heard["voice_data"].text()).size(), size);
        EXPECT_EQ(heard["y"].number(), 6);
        EXPECT_TRUE(eva.last("voice_nearby").is_null() && lobby.last("voice_nearby").is_null());
        EXPECT_TRUE(ana.heard.empty());
    }
    // One byte over 640 is dropped without an error, though the longer 1280 was passed on above.
    ana.say(frame(641));
    EXPECT_TRUE(ben.last("voice_nearby").is_null() && ana.heard.empty());

    const auto signal = [&](const Json& to) {
        ana.say(R"({"op":"voice_rtc_signal","channel":"offer","msg":"{}","target_user_id":)" + std::to_string(to.whole()) + "}");
    };
    signal(ids[1]);
    signal(ids[2]);
    EXPECT_EQ(ben.last("voice_rtc_signal")["msg"].text(), "{}");
    EXPECT_TRUE(eva.last("voice_rtc_signal").is_null() && ana.heard.empty());

    server->advance(2);
    ben.heard.clear();
    // take() leaves the clock still; with say() the 300 frames would spread over 3 seconds.
    for (int i = 0; i < 300; ++i) server->take(ana, frame(640));
    server->advance(0.01);
    // Of 300 frames 60 arrive and 240 vanish, and ana gets no error for them.
    EXPECT_EQ(std::count_if(ben.heard.begin(), ben.heard.end(), [](const Json& news) { return news["op"].text() == "voice_nearby"; }), 60);
    EXPECT_TRUE(ana.last("error").is_null());
}
