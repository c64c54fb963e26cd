// A host that draws nothing and remembers everything, and a world with windows in it.
#pragma once

#include "base/json.h"
#include "game/overlay/nui_view.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

#include <deque>
#include <set>

struct PaperHost : NuiHost {
    std::string page;  // what is seen; "": none
    Json snap;
    int told = 0;
    std::set<std::string> missing;
    std::deque<std::string> pressed;
    bool waits = true, lives = true;

    bool open(const Page& wanted) override {
        if (missing.contains(wanted.path)) return false;
        page = wanted.path;
        return tell(*wanted.json), true;
    }
    bool waits_for_pages() const override { return waits; }
    bool alive() const override { return lives; }
    void tell(const std::string& json) override {
        ++told;
        EXPECT_TRUE(parse_json(json, snap)) << json;
    }
    void hide(bool) override { page.clear(); }
    std::string take() override {
        if (pressed.empty()) return "";
        std::string first = std::move(pressed.front());
        pressed.pop_front();
        return first;
    }
};

struct Pages : Kit {
    PaperHost* host;
    NuiView* view;

    Pages() {
        tree.add_service<GameLocale>("en");
        sign_in();
        auto made = std::make_unique<PaperHost>();
        host = made.get();
        view = tree.add_service<NuiView>(std::move(made));
    }
    // Presses in the page; what follows is there in the same frame.
    void ask(const std::string& deed) {
        host->pressed.push_back(deed);
        frame();
    }
    bool frame_shown(const Node& window) const { return window.child<Control>("Frame")->shown(); }
};
