#include "base/memory.h"

#include <cstdlib>
#ifdef __GLIBC__
#include <malloc.h>

void keep_unused_memory() { mallopt(M_TRIM_THRESHOLD, 256 << 20); }
void give_back_unused_memory() { malloc_trim(0); }
#else
void keep_unused_memory() {}
void give_back_unused_memory() {}
#endif
