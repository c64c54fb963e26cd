// Runs a script of commands, one a line, on real clients beside a real server. README of the commands: tools/drive/commands.cpp.
#pragma once

#include "server/memory_town.h"
#include "tools/drive/parse_script.h"
#include "tools/drive/picture_sheet.h"
#include "tools/drive/player.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

struct DriveOptions {
    std::string script;       // path
    std::string server;       // an address; "": a fresh town in this process
    std::string out = "out";  // folder of the pictures
    std::string kept;         // folder of the small copies that places are compared with; "": of none
    bool accept = false;      // they are kept anew instead
    IVec2 size{1280, 720};
    bool phone = false;   // a touch screen
    float scale = 1;      // its pixels for each unit
    bool draw = false;    // every frame: for measuring
    uint64_t chance = 0;  // what only this client draws, such as how animals stroll; 0: other each time
    ServerOptions town{.settled = true};
};

bool read_size(const std::string& text, IVec2& size);             // "1280x720"
bool read_phone(const std::string& text, DriveOptions& options);  // "390x844" or, with so many pixels a unit, "390x844@2"

class Drive {
public:
    explicit Drive(const DriveOptions& options);
    ~Drive();
    int run();  // 0: every line held

    // The parts of it: each answers "" or what was there instead.
    std::string begin();  // the town and the first player
    std::string run_command(const Command& command);

private:
    struct Known {
        const char* name;
        size_t least, most;
        std::string (Drive::*run)(const Command&);
    };  // how many words follow
    static const Known COMMANDS[];

    std::string join(const Command&);
    std::string wait(const Command&);
    std::string click(const Command&);
    std::string type(const Command&);
    std::string drag(const Command&);
    std::string key(const Command&);
    std::string mouse(const Command&);
    std::string press(const Command&);
    std::string scroll(const Command&);
    std::string look(const Command&);
    std::string aim(const Command&);  // aim.cpp
    std::string touch(const Command&);
    std::string turn(const Command&);
    std::string call(const Command&);
    std::string choose(const Command&);
    std::string go(const Command&);
    std::string stand(const Command&);
    std::string hour(const Command&);
    std::string take_out(const Command&);
    std::string picture(const Command&);
    std::string place(const Command&);
    std::string state(const Command&);
    std::string costs(const Command&);
    std::string expect(const Command&);
    std::string line(const Command&);
    std::string server(const Command&);
    std::string second(const Command&);
    std::string first(const Command&);
    std::string language(const Command&);
    std::string windows(const Command&);  // languages.cpp
    std::string windows_fit();
    std::string speed(const Command&);
    std::string lap(const Command&);
    std::string laps(const Command&);
    std::string nonsense(const Command&);
    std::string community(const Command&);
    std::string speak(const Command&);
    std::string listen(const Command&);
    std::string heard(const Command&);
    std::string ask(const Command&);

    void roll_out(const Command& next);
    void settle();  // what the player sees has come
    std::string end_sheet();

    std::string add_player(const std::string& name);
    std::string open_town();
    float frame_s() const;  // of the game
    void frame();
    // Runs frames until it holds; false after that many seconds of the game.
    bool until(const std::function<bool()>& done, double seconds);
    void run_for(double seconds);
    std::string compare(const std::string& name, const std::string& how, const std::string& wanted);
    DrivenPlayer& player() { return *_players[_current]; }

    DriveOptions _options;
    std::string _folder;  // everything of this run, removed at its end
    std::unique_ptr<MemoryTown> _town;
    struct Http : HttpMaker {  // of the town that runs now
        explicit Http(Drive& d) : drive(d) {}
        std::unique_ptr<HttpCall> start(HttpRequest request) override { return drive._town->http().start(std::move(request)); }
        Drive& drive;
    } _http{*this};
    std::vector<std::unique_ptr<DrivenPlayer>> _players;
    size_t _current = 0;
    PictureSheet _sheet;
    std::string _second;  // who plays on the second client
    float _speed = 1, _town_rests_s = 0;
    int _left_out = 0;                         // pictures, since the last one
    size_t _at = 0, _lap_from = 0, _laps = 0;  // commands; how many rounds are done
    std::map<int, Vec2> _fingers;              // where each was last
    bool _goes = false;                        // the last command was a way
    bool _ended = false;
};
