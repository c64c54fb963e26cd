// OpenGL ES 3.0, in the subset that WebGL 2 shares. For sources of this folder only.
#pragma once

#ifdef __EMSCRIPTEN__
#include <GLES3/gl3.h>
#else
#include <epoxy/gl.h>
#endif
