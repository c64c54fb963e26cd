// `windows`: each window of the game is opened, and the language changes while it is open. It must then read as one that was
// opened in that language.
#include "game/program_services/game_locale.h"
#include "game/services/station_window.h"
#include "game/ui_kit/game_window.h"
#include "session/plots.h"
#include "tools/drive/script.h"

#include <cmath>

namespace {

// What a window says, without numbers: clocks run on.
std::string words_of(const Node& node) {
    std::string all;
    // Walks the tree in order, a parent's words before its children's. A hidden control is skipped
    // together with all that hangs below it.
    for (const Node* child : node.children()) {
        if (const auto* control = dynamic_cast<const Control*>(child)) {
            if (!control->shown()) continue;
            const std::string text = control->spoken();
            for (const char c : text)
                if (c < '0' || c > '9') all += c;
            // The line ends even when only digits stood there: "12" leaves an empty line. So a
            // number that changes does not shift the lines that first_difference() compares.
            if (!text.empty()) all += '\n';
        }
        all += words_of(*child);
    }
    return all;
}

std::string first_difference(std::string_view a, std::string_view b) {
    while (!a.empty() || !b.empty()) {
        // Takes one line from each side. When one text is shorter, its missing lines read as empty
        // and differ from any line with words.
        const std::string_view one = a.substr(0, a.find('\n')), other = b.substr(0, b.find('\n'));
        if (one != other) return "\"" + std::string(one) + "\" instead of \"" + std::string(other) + "\"";
        a.remove_prefix(std::min(a.size(), one.size() + 1));
        b.remove_prefix(std::min(b.size(), other.size() + 1));
    }
    return "";
}

float too_wide(const Node& window) {
    // A window can be too wide by as much as its box scrolls sideways; one without such a box
    // counts as fitting.
    const auto* scroll = window.find<ScrollBox>("WindowScroll");
    return scroll ? scroll->most_offset().x : 0;
}

// Something in it scrolls and has less height than a finger needs: what stands around it took the room.
bool squeezed(const Node& node) {
    constexpr float LEAST = 40;
    for (const Node* child : node.children()) {
        const auto* control = dynamic_cast<const Control*>(child);
        // Hidden controls are passed over with their children, while nodes that are no controls
        // are still searched through.
        if (control && !control->shown()) continue;
        const auto* scroll = dynamic_cast<const ScrollBox*>(child);
        // Both must hold: a low box whose content fits is no trouble, and half a unit of scrolling
        // is put down to rounding.
        if (scroll && scroll->most_offset().y > 0.5f && scroll->size().y < LEAST) return true;
        if (squeezed(*child)) return true;
    }
    return false;
}

}  // namespace

// On a phone held upright whatever a window has stands below each other; sideways nobody looks for a button.
std::string Drive::windows_fit() {
    SceneTree& tree = player().client().tree();
    // While the building bar is on the screen it alone is judged, and no window is opened.
    if (const auto* bar = tree.first<Control>(id("build_bar")); bar && bar->shown_on_screen()) {
        const Rect at = bar->screen_rect();
        return at.x >= 0 && at.x + at.w <= player().client().gui().size().x ? "" : "the building bar is wider than the screen";
    }
    const Node& world = *tree.scene();
    const int slot = player().net().my_slot();
    // One plain visit, one for each shop and one for each building the player has. Every window is
    // tried with every visit, and those that do not open for it are passed over.
    std::vector<Visit> visits{{.slot = slot}};
    for (const char* shop : {"food", "fuel", "clothing", "wholesale", "vehicles", "delivery"})
        visits.push_back({.slot = slot, .detail = shop});
    for (const Building& building : player().net().property(slot).buildings) visits.push_back(StationWindow::visit(slot, building));
    // Names are kept and not pointers: each window is looked up again before it is opened, so one
    // that has gone meanwhile is skipped.
    std::vector<std::string> names;
    for (const Node* node : world.children())
        if (dynamic_cast<const GameWindow*>(node) && node->name() != "AdminUI") names.push_back(node->name());  // only F10 opens that
    std::string wrong;
    int opened = 0;
    for (const std::string& name : names)
        for (const Visit& visit : visits) {
            auto* window = world.child<GameWindow>(name);
            if (!window || !window->open_for(visit) || !window->is_open()) continue;
            ++opened;
            run_for(0.3);
            if (const float more = too_wide(*window); more > 0.5f)
                wrong += (wrong.empty() ? "" : "\n  ") + name + " " + visit.detail + ": " + std::to_string(std::lround(more)) + " too wide";
            if (squeezed(*window)) wrong += (wrong.empty() ? "" : "\n  ") + name + " " + visit.detail + ": no room for what scrolls";
            window->close();
            run_for(0.1);
        }
    // A run that opened hardly any window has proved nothing, so fewer than ten openings count as
    // a failure although nothing was found wrong.
    return !wrong.empty() ? wrong : opened < 10 ? "only " + std::to_string(opened) + " windows opened" : "";
}

std::string Drive::windows(const Command& c) {
    if (c.words[1] == "fit") return windows_fit();
    SceneTree& tree = player().client().tree();
    std::vector<std::string> names;
    for (const Node* node : tree.scene()->children())
        if (dynamic_cast<const GameWindow*>(node)) names.push_back(node->name());
    const auto speak = [&](const std::string& code) {
        auto* locale = tree.service<GameLocale>();
        // The change is deferred, so the code is captured by copy: the caller's string may be gone
        // when it runs. The frames after it give the change time to happen before the window is
        // read.
        tree.defer(locale, [locale, code] { locale->set_locale(code); });
        run_for(0.1);
    };
    // Looks the window up at each use, so no pointer is held across the frames in which the
    // language changes.
    const auto window = [&](const std::string& name) { return tree.scene()->child<GameWindow>(name); };
    std::string wrong;
    int opened = 0;
    // What the window reads otherwise after a change than opened anew: the first difference.
    const auto difference = [&](const std::string& name, const char* detail) -> std::string {
        // Each trial starts from "es", opens the window, changes to the wanted language and reads
        // it, then closes it, opens it again and reads it once more. A window that does not open
        // gives "", the same answer as one without a difference.
        speak("es");
        if (!window(name) || !window(name)->open_for({.slot = player().net().my_slot(), .detail = detail}) || !window(name)->is_open())
            return "";
        ++opened;
        run_for(0.3);
        speak(c.words[1]);
        run_for(0.3);
        const std::string changed = words_of(*window(name));
        window(name)->close();
        run_for(0.1);
        if (!window(name) || !window(name)->open_for({.slot = player().net().my_slot(), .detail = detail})) return "";
        run_for(0.4);
        const std::string anew = words_of(*window(name));
        window(name)->close();
        run_for(0.1);
        // The order matters for the message: it tells what the changed window says instead of what
        // the new one says.
        return first_difference(changed, anew);
    };
    for (const std::string& name : names)
        for (const char* detail : {"", "food", "fuel", "clothing", "wholesale", "vehicles"}) {
            // The shop names are for UnifiedShopUI alone. Other windows are tried once with the
            // empty detail, which comes first, and then left; the shop window skips that one.
            if (*detail && name != "UnifiedShopUI") break;
            if (!*detail && name == "UnifiedShopUI") continue;
            // The world goes on meanwhile: only what differs twice comes from the language.
            if (difference(name, detail).empty()) continue;
            if (const std::string differs = difference(name, detail); !differs.empty())
                wrong += (wrong.empty() ? "" : "\n  ") + name + " " + detail + ": " + differs;
        }
    // Puts the language back to the one each trial starts from, so commands that follow do not run
    // in the tested one.
    speak("es");
    return !wrong.empty() ? wrong : opened < 10 ? "only " + std::to_string(opened) + " windows opened" : "";
}
