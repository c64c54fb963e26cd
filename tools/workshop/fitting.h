// Fitting: one table of fitted things, open for work. What is tried shows on the stage at once, every deed can be undone,
// and saving writes the table whole or not at all.
//
//   Fitting rigs("vehicles/rig_overrides.json", "content/fitted/");
//   rigs.change("car_07", entry);  rigs.undo("car_07");
//   if (std::string wrong = rigs.save("car_07"); !wrong.empty()) say(wrong);
#pragma once

#include "base/json.h"

#include <map>
#include <string>
#include <vector>

class Fitting {
public:
    // `name`: of the table below its home, where people's work is kept, and below "resources/" of the packaged data.
    Fitting(std::string name, std::string home);
    ~Fitting();
    Fitting(const Fitting&) = delete;

    const std::string& trouble() const { return _trouble; }  // why nothing can be fitted here; "": all is well
    // An entry of the table; "": the whole table is one.
    const Json& entry(const std::string& key) const;
    // One deed. With `goes_on` it is a part of the last one, as each step of a drag is.
    void change(const std::string& key, Json entry, bool goes_on = false);
    bool undo(const std::string& key);
    bool redo(const std::string& key);

    bool changed(const std::string& key) const;  // something of it is not saved
    std::vector<std::string> changed_keys() const;
    // Keeps whatever else the table holds, also what came into it meanwhile. "" or a sentence; then nothing was written.
    std::string save(const std::string& key);

private:
    struct Deeds {
        std::vector<Json> before, undone;
    };
    std::string home_path() const { return _home + _name; }
    std::string packaged_name() const { return "resources/" + _name; }
    void put(const std::string& key, Json entry);
    bool step(const std::string& key, std::vector<Json>& from, std::vector<Json>& to);

    std::string _name, _home, _trouble;
    Json _table, _saved;
    std::map<std::string, Deeds> _deeds;
};

// How tables are written: for people, a short record in one line.
std::string fitted_text(const Json& table);
// What is wrong with a text, and in which line: "line 12: a comma is missing"; "" when it is JSON.
std::string json_fault(std::string_view text);
