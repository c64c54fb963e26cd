// When a lost line is tried again: ever more rarely, and six times at most. It counts down and tells the player;
// the connection owns it, says how each try ended and makes the next one when it is due.
#pragma once

class GameNet;

class ReconnectTries {
public:
    explicit ReconnectTries(GameNet& net) : _net(net) {}

    bool running() const { return _running; }
    double next_in() const { return _wait; }  // seconds; 0: a try is under way

    void begin_now();          // the first without waiting
    void plan_next();          // the line was lost, or a try failed; after the last one they end
    bool due(double delta_s);  // asked once a frame while there is no line
    void end();

private:
    GameNet& _net;
    bool _running = false;
    int _made = 0;
    double _wait = 0;
};
