// A window or state that holds the game's own keys back while it is open: a node that also is this, and is in the
// group `blocks_gameplay` for as long as it may answer true. GameWindow (game/ui_kit) does all this by itself.
#pragma once

class BlocksGameplay {
public:
    virtual ~BlocksGameplay() = default;
    virtual bool blocks_gameplay() const = 0;
    virtual bool needs_pointer() const { return true; }
    virtual void close_by_key() {}  // the close key was pressed and this is the topmost
};
