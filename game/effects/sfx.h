// The short sounds of the world: doors, cloth, tools, pouring, water, the prize wheel. Each set has one player under
// the node that plays it, so that a new sound of a set cuts the former and different sets overlap. Missing files are
// silent.
//
//   play_sfx(*this, SFX_HAMMER);
#pragma once

#include "engine/audio/sound_player.h"

#include <array>

struct SfxSet {
    const char* player;                // the name of its node
    std::array<const char*, 5> files;  // below assets/audio; one of them by chance
    float db_low, db_high;
    float pitch_low, pitch_high;
    float farthest = 0;  // above 0: comes from its place in the world
};

inline constexpr SfxSet SFX_DOOR_OPEN{"WorldSfxPlayer", {"world/doorOpen_1.ogg", "world/doorOpen_2.ogg"}, -7, -7, 0.94f, 1.06f};
inline constexpr SfxSet SFX_DOOR_CLOSE{"WorldSfxPlayer", {"world/doorClose_1.ogg", "world/doorClose_2.ogg"}, -7, -7, 0.94f, 1.06f};
inline constexpr SfxSet SFX_CLOTH{
    "WorldSfxPlayer", {"world/cloth1.ogg", "world/cloth2.ogg", "world/cloth3.ogg", "world/cloth4.ogg"}, -8, -8, 0.94f, 1.06f};
inline constexpr SfxSet SFX_HAMMER{
    "HammerSfx", {"tools/hammer_wood.ogg", "tools/hammer_wood_01.ogg", "tools/hammer_wood_02.ogg"}, -4, -1, 0.92f, 1.08f};
inline constexpr SfxSet SFX_HAMMER_AFAR{"HammerSfx3D", SFX_HAMMER.files, -6, -2, 0.92f, 1.08f, 32};
inline constexpr SfxSet SFX_PICK{"PickSfx", {"tools/pick_stone.ogg", "tools/pick_stone_01.ogg", "tools/pick_stone_02.ogg"}, -5, -2, 0.92f,
                                 1.08f};
inline constexpr SfxSet SFX_PICK_AFAR{"PickSfx3D", SFX_PICK.files, -7, -3, 0.92f, 1.08f, 32};
inline constexpr SfxSet SFX_SPLASH{"SplashPlayer", {"water/splash.ogg"}, -6, -6, 1, 1};
inline constexpr float REMOTE_HIT_DELAY_SEC = 0.4f;  // after another player's axe begins to swing

void play_sfx(Node& host, const SfxSet& set);

// Pouring from a can: one unbroken loop however often it is asked for.
void play_pour(Node& host);
void stop_pour(Node& host);

// The reels of the prize wheel, by the speed of the fastest in cells a second, and how the spin ends.
class SpinSfx : public Node {
public:
    SpinSfx() : Node("SpinSfx"), _player(add<SoundPlayer>("SpinReelSfx")) {}
    void begin();
    void set_speed(float cells_per_s);
    void finish(bool won, bool jackpot);
    void hush();

private:
    void play(const char* file, float db, bool loop);
    SoundPlayer* _player;
    const char* _reel = nullptr;  // the loop that plays
};
