/*
 * Takes apart what a page asks for and prepares what it shows: its texts as one Json object and
 * the addresses of its pictures, which pass through a replaceable maker.
 */
#include "game/common/has_page.h"

#include "engine/resources/packaged.h"

#include <unordered_set>

namespace {
PagePictures g_pictures = nullptr;
}

bool PageDeed::split(std::string_view& first, std::string_view& second, bool at_last) const {
    // For a rest of "a:b:3" the first colon gives "a" and "b:3", the last one "a:b" and "3". Both
    // parts are views into the deed's text and live no longer than it.
    const size_t colon = at_last ? rest.rfind(':') : rest.find(':');
    if (colon == std::string_view::npos) return false;
    first = rest.substr(0, colon);
    second = rest.substr(colon + 1);
    return true;
}

int64_t PageDeed::number(std::string_view text) {
    double number = 0;
    // The bounds keep the cast within int64_t; a fraction is cut off toward zero.
    return parse_number(text, number) && number > -1e15 && number < 1e15 ? static_cast<int64_t>(number) : 0;
}

Json page_copy(std::initializer_list<std::pair<const char*, Text>> texts) {
    std::vector<Json::Member> members;
    members.reserve(texts.size());
    for (const auto& [name, text] : texts) members.emplace_back(name, text.str());
    return Json::object(std::move(members));
}

std::string page_picture(const std::string& path) {
    // Only paths that were found are remembered; a missing one is looked up again each time.
    static std::unordered_set<std::string> there;  // asked for four times a second, and packaged files stay
    if (path.empty() || (!there.contains(path) && !packaged().exists(path))) return "";
    there.insert(path);
    return g_pictures ? g_pictures(path) : path;
}

void set_page_pictures(PagePictures maker) { g_pictures = maker; }
