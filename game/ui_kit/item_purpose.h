// What a thing is for, where its kind does not say it: a text's key, "" for all others.
#pragma once

#include "base/id.h"

const char* item_purpose(Id item);
