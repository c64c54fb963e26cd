// Typed loading of packaged files: one cache by path, so the same path gives the same object.
//
//   ModelPtr barn = load<Model>("assets/models/farm/Buildings/Barn_02.glb");         // now
//   Loading<Model> later = load_later<Model>(path); ... if (later.ready()) use(later.get());
//
// Loading now takes over a load that is under way. What is missing or damaged gives a stand-in and one log line.
// A type takes part by ResourceKind<T>, written beside it: read() runs on any thread.
#pragma once

#include "base/jobs.h"
#include "engine/models/model.h"

#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

template <class T>
struct ResourceKind;  // static std::shared_ptr<const T> read(std::string_view bytes, const std::string& path, std::string& error);
                      // static std::shared_ptr<const T> stand_in(const std::string& path);

template <> struct ResourceKind<Model> {
    static std::shared_ptr<const Model> read(std::string_view bytes, const std::string& path, std::string& error);
    static std::shared_ptr<const Model> stand_in(const std::string& path);  // a plain box
};
template <> struct ResourceKind<Image> {  // png, jpg
    static std::shared_ptr<const Image> read(std::string_view bytes, const std::string& path, std::string& error);
    static std::shared_ptr<const Image> stand_in(const std::string& path);  // a few chequered pixels
};
template <> struct ResourceKind<std::string> {  // any file as it is
    static std::shared_ptr<const std::string> read(std::string_view bytes, const std::string& path, std::string& error);
    static std::shared_ptr<const std::string> stand_in(const std::string& path);
};

namespace resources_detail {
using Read = std::shared_ptr<const void> (*)(const std::string& path);
struct Entry : Job {
    std::string path;
    Read read;
    std::shared_ptr<const void> object;
    bool step() override {
        object = read(path);
        return true;
    }
};
std::shared_ptr<Entry> request(std::type_index type, const std::string& path, Read read, bool now, int priority);
void forget(std::type_index type, const std::string& path);
std::shared_ptr<const void> read_packaged(const std::string& path,
                                          std::shared_ptr<const void> (*parse)(std::string_view, const std::string&, std::string&),
                                          std::shared_ptr<const void> (*stand_in)(const std::string&));
template <class T> std::shared_ptr<const void> read(const std::string& path) {
    return read_packaged(
        path,
        [](std::string_view b, const std::string& p, std::string& e) -> std::shared_ptr<const void> {
            return ResourceKind<T>::read(b, p, e);
        },
        [](const std::string& p) -> std::shared_ptr<const void> { return ResourceKind<T>::stand_in(p); });
}
}  // namespace resources_detail

template <class T> class Loading {
public:
    Loading() = default;
    explicit Loading(std::shared_ptr<resources_detail::Entry> entry) : _entry(std::move(entry)) {}
    explicit operator bool() const { return _entry != nullptr; }
    bool ready() const { return _entry && _entry->done(); }
    std::shared_ptr<const T> get() const {  // waits when it is not ready
        if (!_entry) return nullptr;
        _entry->finish();
        return std::static_pointer_cast<const T>(_entry->object);
    }
private:
    std::shared_ptr<resources_detail::Entry> _entry;
};

template <class T> std::shared_ptr<const T> load(const std::string& path) {
    return Loading<T>(resources_detail::request(typeid(T), path, &resources_detail::read<T>, true, 0)).get();
}
template <class T> Loading<T> load_later(const std::string& path, int priority = 0) {
    return Loading<T>(resources_detail::request(typeid(T), path, &resources_detail::read<T>, false, priority));
}
// Whether load would give the real thing at once.
template <class T> bool loaded(const std::string& path) { return load_later<T>(path).ready(); }

// For whoever has made something else of it. Who holds it keeps it; the next one to load it reads it anew.
template <class T> void forget_loaded(const std::string& path) { resources_detail::forget(typeid(T), path); }

// These files have just come: whoever loads them from now on gets them in place of their stand-ins.
void forget_stand_ins(const std::vector<std::string>& paths);
