// Handle: something on the stage that can be grabbed, and the record of the table that remembers where it was put. Only
// what is saved has one. These are plain functions: the stage shows what the record says, never the other way round.
#pragma once

#include "base/json.h"
#include "base/math.h"

#include <string>

struct Handle {
    std::string name;
    std::string list;  // of the entry: the record itself, or with `row` the list of such records; "": the entry is the record
    int row = -1;
    // Its fields; "": that cannot be changed.
    std::string place = "pos", turn, size;
    bool radians = false;  // the turn; else degrees
    float unit = 1;        // metres, of the place
    float usual_size = 1;  // what is written nowhere
    float smallest = 0.05f;
    bool size_always = false;  // written also when it is the usual one
    bool paired = false;       // its twin on the other side goes along, see twin_of
    Mat4 frame{1};             // what the place is measured from, in the world
};

const Json& record_of(const Json& entry, const Handle& handle);  // null when there is none
Json with_record(const Json& entry, const Handle& handle, Json record);

// As the record has it, in the handle's frame.
Transform place_of(const Handle& handle, const Json& record);
// The record with it put there. Only what differs is written.
Json put_at(const Handle& handle, const Json& record, const Transform& place);
// The row of the list that stands mirrored at x = 0, -1 without one.
int twin_of(const Json& entry, const Handle& handle);
Transform mirrored(const Transform& place);
Mat4 in_world(const Handle& handle, const Json& record);  // without its size

// In the record's own manner: [x, y, z], or {"x": ...} where that stood.
Json vector_json(const Vec3& v, const Json& before = {});
Json without_row(const Json& list, int row);
double rounded(double value, int digits);  // as short as people write it
