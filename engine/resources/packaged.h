// The packaged data: one read-only tree of files, made of a folder and of archives mounted while running.
// What is there first stays: an archive never replaces a file. Paths are exact to the byte: "assets/ui/...".
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class PackagedData {
public:
    PackagedData();
    ~PackagedData();

    bool exists(const std::string& path) const;
    std::optional<std::string> read(const std::string& path) const;  // any thread
    std::vector<std::string> list(const std::string& folder) const;  // names of files and folders in it, sorted

    // A zip archive. "" when mounted, else what is wrong with it; absolute names and ".." are refused.
    std::string mount(const std::string& archive_path);
    bool mounted(const std::string& archive_path) const;

private:
    struct Archive;
    std::vector<std::shared_ptr<const Archive>> archives() const;
    mutable std::unique_ptr<struct PackagedLock> _lock;
    std::vector<std::shared_ptr<const Archive>> _archives;
};

PackagedData& packaged();
