// The tree, and any text that is written.
#include "base/json.h"

#include "base/json_inside.h"
#include "base/text.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

// Holds a JSON value as a tree and writes it as text. Items and members stay in vectors in the
// order they came, and looking up a key walks through them. A lookup that finds nothing returns
// NOTHING, one shared null, so that lookups can be chained without a test. str and pretty both go
// through write_tree, which calls itself for each level and tells the two styles apart by its
// indent.
static const Json NOTHING;

Json Json::object(std::vector<Member> members) {
    Json json = object();
    // The places of the keys, where looking through all of them would take long.
    std::unordered_map<std::string_view, size_t> places;
    // set looks through the members each time, so from 17 on a map of keys finds repeats instead.
    // Either way a, b, a ends as a, b, with the last value of a in the first place.
    const bool many = members.size() > 16;
    if (many) json._members.reserve(members.size());  // or the keys would move
    for (Member& member : members) {
        if (!many) {
            json.set(member.first, std::move(member.second));
            continue;
        }
        const auto known = places.find(member.first);
        if (known != places.end()) {
            json._members[known->second].second = std::move(member.second);
            continue;
        }
        json._members.push_back(std::move(member));
        // The view must be of the key as stored, since `member` has been moved from.
        places.emplace(json._members.back().first, json._members.size() - 1);
    }
    return json;
}

int64_t Json::whole(int64_t otherwise) const {
    return _kind == Kind::whole ? _whole : _kind == Kind::number ? json_inside::cut(_number) : otherwise;
}
// A negative int becomes a huge size_t on its way here and so is out of range as well.
const Json& Json::operator[](size_t index) const { return index < _items.size() ? _items[index] : NOTHING; }
const Json& Json::operator[](std::string_view key) const {
    for (const Member& m : _members)
        if (m.first == key) return m.second;
    return NOTHING;
}
bool Json::has(std::string_view key) const {
    return std::any_of(_members.begin(), _members.end(), [&](const Member& m) { return m.first == key; });
}
Json& Json::add(Json item) {
    if (_kind == Kind::null) _kind = Kind::list;
    _items.push_back(std::move(item));
    // The reference holds until the next add, which may move the items.
    return _items.back();
}
Json& Json::set(std::string_view key, Json value) {
    if (_kind == Kind::null) _kind = Kind::object;
    // A known key keeps its place, so the order written by str() does not change.
    for (Member& m : _members)
        if (m.first == key) return m.second = std::move(value);
    _members.emplace_back(std::string(key), std::move(value));
    return _members.back().second;
}
bool Json::remove(std::string_view key) {
    return std::erase_if(_members, [&](const Member& m) { return m.first == key; }) > 0;
}

void write_json_text(std::string& out, std::string_view text) {
    out += '"';
    for (const char c : text) {
        if (c == '"' || c == '\\') {
            out += '\\';
            out += c;
        } else if (static_cast<unsigned char>(c) >= 32) {
            // Without the cast, UTF-8 bytes above 127 would be negative where char is signed and
            // end up among the escapes.
            out += c;
        } else if (c == '\n') {
            out += "\\n";
        } else if (c == '\t') {
            out += "\\t";
        } else {
            static const char HEX[] = "0123456789abcdef";
            out += "\\u00";
            out += HEX[c >> 4 & 15];
            out += HEX[c & 15];
        }
    }
    out += '"';
}

void json_inside::write_tree(std::string& out, const Json& json, int indent) {
    const bool pretty = indent >= 0;
    auto line = [&](int depth) {
        if (!pretty) return;
        out += '\n';
        out.append(depth, '\t');
    };
    switch (json.kind()) {
    case Json::Kind::null: out += "null"; return;
    case Json::Kind::flag: out += json.flag() ? "true" : "false"; return;
    case Json::Kind::whole: out += std::to_string(json.whole()); return;
    // JSON has no way to write infinity or NaN.
    case Json::Kind::number: out += std::isfinite(json.number()) ? number_text(json.number()) : "0"; return;
    case Json::Kind::text: write_json_text(out, json.text()); return;
    case Json::Kind::list:
        out += '[';
        for (size_t i = 0; i < json.size(); ++i) {
            if (i) out += ',';
            line(indent + 1);
            // Compact passes -1 on; -1 + 1 would be 0 and make the inside pretty.
            write_tree(out, json[i], pretty ? indent + 1 : -1);
        }
        if (json.size()) line(indent);
        out += ']';
        return;
    case Json::Kind::object: {
        std::vector<const Json::Member*> members;
        for (const Json::Member& m : json.members()) members.push_back(&m);
        // Sorts pointers, as the tree itself is const and keeps its order.
        if (pretty) std::sort(members.begin(), members.end(), [](auto* a, auto* b) { return a->first < b->first; });
        out += '{';
        for (size_t i = 0; i < members.size(); ++i) {
            if (i) out += ',';
            line(indent + 1);
            write_json_text(out, members[i]->first);
            out += pretty ? ": " : ":";
            write_tree(out, members[i]->second, pretty ? indent + 1 : -1);
        }
        if (!members.empty()) line(indent);
        out += '}';
        return;
    }
    }
}

std::string Json::str() const {
    std::string out;
    json_inside::write_tree(out, *this, -1);
    return out;
}
std::string Json::pretty() const {
    std::string out;
    json_inside::write_tree(out, *this, 0);
    out += '\n';
    return out;
}
