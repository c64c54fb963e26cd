// Page: one kind of work. It says what can be fitted, shows it with the game's own nodes, and which handles it has. A page
// is one source with a maker in PAGES (pages.cpp).
#pragma once

#include "tools/stage/stage.h"
#include "tools/workshop/handle.h"

#include <memory>
#include <vector>

class ModelInstance;
class View3D;

// A number, several of them or one of some values that a table or a stage keeps beside places.
struct Setting {
    std::string label, field;
    std::vector<Json> values;  // to choose from; none: any number
    double usual = 0;
    bool of_record = false;       // of the handle's record; else of the entry
    bool of_stage = false;        // only looked at: the page keeps it, and nothing is saved
    std::vector<double> several;  // what they usually are: a colour, a size
    std::string part;             // of the entry, whose record it is in whatever is chosen
};

class Page {
public:
    virtual ~Page() = default;
    virtual std::string table() const { return ""; }  // "vehicles/rig_overrides.json"; "": nothing is saved here
    virtual std::vector<std::string> things() const = 0;
    virtual std::string key(const std::string& thing) const { return thing; }  // of its entry in the table
    virtual bool in_town() const { return false; }                             // on the game's land, with the town, instead of a meadow
    virtual bool walks() const { return false; }                               // its player has the keys and the eye
    virtual View3D* preview() const { return nullptr; }
    virtual const Camera3D* eye() const { return nullptr; }  // of the preview
    virtual std::string about() const { return ""; }         // one line for whoever works here

    // The thing as the tables on trial have it, in place of what stood there. Called after every change.
    virtual void show(Stage& stage, const std::string& thing) = 0;
    virtual void light(Stage& stage) {}                            // day or night has come
    virtual Box3 bounds() const = 0;                               // of what is to be seen
    virtual const ModelInstance* body() const { return nullptr; }  // on which things can be laid

    // The entry with all that the game takes where the table says nothing. Of the thing that is shown.
    virtual Json whole(const Json& entry) const { return entry; }
    virtual std::vector<Handle> handles(const Json& whole) const { return {}; }
    // What an entry becomes with its first change.
    virtual Json begun(const Json& entry, const Json& whole, const Handle& handle) const;

    virtual std::vector<Setting> settings() const { return {}; }
    virtual Json setting(const std::string& field) const { return {}; }  // of the stage
    virtual void set(Stage& stage, const std::string& field, const Json& value) {}

    // Lists that people lengthen and shorten: "" or why not.
    virtual std::string add(Json& entry, const Handle* beside) const { return "nothing can be added here"; }
    virtual std::string remove(Json& entry, const Handle& handle) const { return "this one belongs here"; }
};

using PageMaker = std::unique_ptr<Page> (*)();
struct PageRow {
    const char *name, *about;
    PageMaker make;
};
extern const std::vector<PageRow> PAGES;
