// The texts as players read them, in Spanish, while this lives.
#pragma once

#include "base/files.h"
#include "base/text.h"

struct Tables {
    Tables() {
        translations().set_language("es");
        for (const char* name : {"ui", "items", "quests", "npcs", "errors", "achievements"})
            _numbers.push_back(translations().add_csv(read_file(data_path("locale/" + std::string(name) + ".csv")).value_or("")));
    }
    ~Tables() {
        for (int number : _numbers) translations().remove(number);
    }
    Tables(const Tables&) = delete;

private:
    std::vector<int> _numbers;
};
