// links: tb_engine_models
// seeds: data/assets/models/town/*.glb
#include "engine/models/model.h"

// Any bytes will do: read_glb() only has to return.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    read_glb({data, size}, "fuzz.glb");
    return 0;
}
