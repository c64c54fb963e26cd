// Settings in sections: "[touch]" and "layout=right" lines. Keeps what it does not know, in its place.
// What is damaged reads as its default; the rest stays.
#pragma once

#include "base/files.h"

#include <string>
#include <string_view>
#include <vector>

class KeyFile {
public:
    // A missing file is an empty one. False and a log line when lines had to be skipped.
    bool load(const std::string& path);
    bool parse(std::string_view content);
    FileResult save(const std::string& path) const;
    std::string text() const;

    bool has(std::string_view section, std::string_view key) const;
    std::string get(std::string_view section, std::string_view key, std::string_view otherwise = "") const;

    void set(std::string_view section, std::string_view key, std::string_view value);
    void remove(std::string_view section);

private:
    struct Line {
        std::string key;  // "" for a comment or an unknown line, which stands in value
        std::string value;
    };
    struct Section {
        std::string name;
        std::vector<Line> lines;
    };
    const std::string* find(std::string_view section, std::string_view key) const;
    std::vector<Section> _sections;
};
