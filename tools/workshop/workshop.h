// Workshop: the table at which one fits things: a page, its stage, the hand on it, and the panel beside it. A node of the
// running tree; main.cpp puts a window around it, tests push events.
#pragma once

#include "engine/gui/choices.h"
#include "engine/gui/text_field.h"
#include "tools/workshop/fitting.h"
#include "tools/workshop/gizmo.h"
#include "tools/workshop/page.h"

class GuiLayer;

class Workshop : public Node {
public:
    // `home`: the folder in which people's work is kept, content/fitted/.
    Workshop(const PageRow& page, std::string home);
    ~Workshop() override;

    bool open(const std::string& thing);  // "": the first; false: there is no such thing
    void next(int by);
    // Of a page with an eye of its own: one looks as it does, and it as one does now.
    void look_through();
    void take_view();
    void undo();
    void redo();
    std::string save();  // what is open; "" or a sentence, which also stands in the panel
    void set_light(std::string_view name);

    Page& page() { return *_page; }
    Fitting* fitting() { return _fitting.get(); }  // nullptr: this page saves nothing
    const std::string& thing() const { return _thing; }
    const std::vector<Handle>& handles() const { return _handles; }
    const Json& whole() const { return _whole; }
    void choose(int handle);  // -1: none
    Vec2 on_screen(int handle) const;
    Stage& stage() { return *_stage; }
    void frame_thing();          // the camera sees all of it
    void look_near(int handle);  // from outside, at what stands there
    void look_from(float yaw, float pitch) { _yaw = yaw, _pitch = pitch; }
    void show_tools(bool on);
    // Unsaved work, kept from one run to the next.
    void keep_drafts() const;

private:
    struct Drag {
        Gizmo::Part part = Gizmo::Part::none;
        Vec2 from{0};
        Transform gizmo, local;
        Handle handle;
        bool moved = false;
    };
    void enter() override;
    void frame(float delta_s) override;
    bool input(const InputEvent& event);
    bool key(const InputEvent& event);
    bool walk_input(const InputEvent& event);
    void grab(Vec2 pointer);
    void drag(Vec2 pointer);
    void show();
    void put(const Handle& handle, const Transform& local, bool goes_on);
    void set(const Setting& setting, const Json& value);
    Json value_of(const Setting& setting) const;
    const Handle* chosen() const;
    std::optional<Handle> owner(const Setting& setting) const;  // of the record that a setting is in
    Transform gizmo_place(const Handle& handle) const;
    Vec2 picture() const;
    Vec3 eye_place() const;
    std::string entry_key() const { return _page->key(_thing); }
    Json entry() const;
    void take_up_drafts();

    // --- panel.cpp ---
    // One number of the chosen handle's place.
    struct Number {
        enum class Of : uint8_t { place, turn, size } of;
        int axis;
        TextField* field = nullptr;
    };
    void build_panel();
    void build_settings();
    void fill_panel();
    void add_numbers(const char* name, Number::Of of, int count);
    std::string written(const Number& number) const;
    void type(const Number& number, const std::string& text);
    void say(std::string words);

    std::unique_ptr<Page> _page;
    std::unique_ptr<Fitting> _fitting;
    std::unique_ptr<Stage> _stage;
    std::string _thing;
    Json _whole;
    std::vector<Handle> _handles;
    int _chosen = -1, _twin = -1;  // of the last deed: the row that went along
    Drag _drag;
    Gizmo* _gizmo = nullptr;
    std::vector<MeshInstance*> _marks;

    float _yaw = 0.6f, _pitch = 0.3f, _away = 8;
    Vec3 _middle{0, 1, 0};
    bool _turns = false, _slides = false;
    std::string _light = "noon";

    GuiLayer* _panel = nullptr;
    Label *_title = nullptr, *_words = nullptr;
    ListBox* _list = nullptr;
    ColumnBox *_place = nullptr, *_settings = nullptr;
    std::vector<std::unique_ptr<Number>> _numbers;
    struct Shown {
        Setting setting;
        TextField* field = nullptr;
        DropDown* choices = nullptr;
    };
    std::vector<std::unique_ptr<Shown>> _shown;
};
