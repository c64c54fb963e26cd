// Settings of this device: one small file each in the player's folder, described once as a record with TB_FIELDS.
//
//   TB_FIELDS(LanguageFile, TB_FIELD(locale), TB_FIELD(user_set))
//   LanguageFile file;                       // with the values for whoever has no such file
//   load_settings("locale_settings.json", file);
//   save_settings("locale_settings.json", file);
//
// What is missing or makes no sense keeps the record's value. In a "name.cfg" the record's fields are sections, which
// are records themselves; what others keep in such a file stays.
#pragma once

#include "base/fields.h"

bool load_settings(const char* name, const RecordType& type, void* to);  // false: there was no sound file
// Whole or not at all. A failure is logged; with `secret` only the owner may read the file.
bool save_settings(const char* name, const RecordType& type, const void* from, bool secret);

template <class T> bool load_settings(const char* name, T& to) { return load_settings(name, record_type<T>(), &to); }
template <class T> bool save_settings(const char* name, const T& from, bool secret = false) {
    return save_settings(name, record_type<T>(), &from, secret);
}
