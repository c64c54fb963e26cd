// A window with a second face: an HTML page that shows the same and asks for the same. The window stays the one that
// knows and decides; game/overlay shows its page where there is a view for one, and hides the window's own frame.
//
//   class StorageUI : public GameWindow, public HasPage {
//       const char* page_name() const override { return "storage"; }          // data/ui/nui/storage/index.html
//       Json page_snapshot() override;                                   // all that the page shows, in words and numbers
//       void page_deed(const PageDeed& deed) override;                   // what a button of the page asks for
//   };
//
// A deed calls the function that the window's own button calls. Closing is no deed of the window's: it comes as its close key.
#pragma once

#include "base/json.h"
#include "base/text.h"

#include <initializer_list>

// "take:product_milk:5": a command, and all that stands behind the first colon.
struct PageDeed {
    explicit PageDeed(std::string_view id) : command(id.substr(0, id.find(':'))) {
        if (command.size() < id.size()) rest = id.substr(command.size() + 1);
    }
    // The rest in two parts, at its first colon or at its last. False: there is none.
    bool split(std::string_view& first, std::string_view& second, bool at_last = false) const;
    int64_t number() const { return number(rest); }
    static int64_t number(std::string_view text);  // 0 for what is none

    std::string_view command, rest;
};

class HasPage {
public:
    virtual ~HasPage() = default;
    virtual const char* page_name() const = 0;
    virtual const char* page_close_id() const { return "close"; }
    virtual Json page_snapshot() = 0;
    virtual void page_deed(const PageDeed& deed) = 0;
};

// {"title": "Inventario", ...}: a page has no texts of its own.
Json page_copy(std::initializer_list<std::pair<const char*, Text>> texts);

// The address under which a page finds a packaged picture, "" where there is none. Mostly its path: views look there
// themselves. One that cannot gives pictures as data, by a maker of its own.
std::string page_picture(const std::string& path);
using PagePictures = std::string (*)(const std::string& path);
void set_page_pictures(PagePictures maker);
