// How long something takes or still lasts, as players read it everywhere: "59s", "1m 00s", "25h 01m".
#pragma once

#include <cstdint>
#include <string>

std::string duration_text(int64_t seconds);
