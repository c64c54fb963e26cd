/*
 * Takes one dog through claiming, sharing, refusals and the way home, with an owner, a second
 * carer and a guest who has no part in it. The steps build on each other: the table of refusals
 * needs the dog claimed and shared, and the last part needs it unshared. A refusal is read from
 * the msg of the answer.
 */
#include "tests/server/town.h"

namespace {

// Finds the dog by its owner, even while it follows somebody else; without a match the result is
// an empty Json.
Json dog_of(const Json& news, int64_t user) {
    for (const Json& pet : news["world_pets"].items())
        if (pet["user_id"].whole() == user) return pet;
    return {};
}

}  // namespace

TEST(Pets, OneDogAndTwoWhoCareForIt) {
    const auto server = open_town({.with = "admin,land"});
    // Held by pointer so that she can leave in the middle of the test while the others stay.
    auto ana = std::make_unique<Guest>(*server);
    Guest eva(*server), bea(*server);
    const int64_t a = ana->join("ana")["user_id"].whole(), e = eva.join("eva")["user_id"].whole();
    bea.join("bea");
    ana->stand(8, 8);
    eva.stand(90, 8);
    EXPECT_EQ(ana->ask(R"({"op":"pet_set_mode","pet_mode":"follow"})", "pet_ok")["msg"].text(), "sin pet");
    EXPECT_EQ(ana->ask(R"({"op":"pet_claim","pet_id":"aslan"})", "pet_ok")["pet_owner_id"].whole(), a);

    const std::string share = R"({"op":"pet_share","target_username":"eva"})";
    // Ana stands at x 8 and Eva at 90, which is too far; at 10 she is near enough.
    EXPECT_EQ(ana->ask(share, "pet_ok")["msg"].text(), "jugador muy lejos");
    eva.stand(10, 8);
    EXPECT_EQ(ana->ask(share, "pet_ok")["pet_co_owner_id"].whole(), e);

    // clang-format off
    const struct { Guest& who; const char* request; const char* refusal; } CASES[] = {
        {*ana, R"({"op":"pet_set_mode","pet_mode":"fly"})", "no se pudo guardar modo"},
        {*ana, R"({"op":"pet_claim","pet_id":"../../etc"})", "no se pudo guardar pet"},
        {*ana, R"({"op":"pet_share","target_username":"nobody"})", "jugador no encontrado"},
        {eva, R"({"op":"pet_share","target_username":"bea"})", "sin pet"},
        {eva, R"({"op":"pet_unshare"})", "sin pet"},
        {eva, R"({"op":"pet_claim","pet_id":"aslan"})", "ya eres co-dueño de un pet"},
        {bea, R"({"op":"pet_set_mode","pet_mode":"follow"})", "sin pet"},
    };
    // clang-format on
    for (const auto& [who, request, refusal] : CASES) EXPECT_EQ(who.ask(request, "pet_ok")["msg"].text(), refusal) << request;

    // It follows whoever gave the order, and everybody hears of it. No place is ever told.
    EXPECT_EQ(eva.ask(R"({"op":"pet_set_mode","pet_mode":"follow"})", "pet_ok")["pet_follow_uid"].whole(), e);
    server->advance(0.2);
    const Json news = dog_of(bea.last("world_pets"), a);
    EXPECT_EQ(news["follow_uid"].whole(), e);
    // The default of -1 makes a missing slot fail, where 0 would pass for a real one.
    EXPECT_GE(news["slot_id"].whole(-1), 0);
    EXPECT_TRUE(news["x"].is_null());

    // No longer shared, it goes home; so it does when whom it follows stays away.
    EXPECT_EQ(ana->ask(R"({"op":"pet_unshare"})", "pet_ok")["pet_mode"].text(), "plot");
    ana->say(R"({"op":"pet_set_mode","pet_mode":"follow"})");
    ana.reset();
    // Asks anew each time, so that no older news is taken for the present mode.
    const auto mode = [&] { return dog_of(bea.ask(R"({"op":"sync"})", "sync"), a)["pet_mode"].text(); };
    for (int s = 0; s < 30; ++s) server->advance(1);
    EXPECT_EQ(mode(), "follow");
    // After 30 s without its owner the dog still follows; after 150 s in all it must be home.
    for (int s = 0; s < 120; ++s) server->advance(1);
    EXPECT_EQ(mode(), "plot");
}
