# The browser's build: its libraries, made by tools/web/libraries.sh, and how the program is linked.
set(WEB_LIBRARIES $ENV{TILLBROOK_WEB_LIBRARIES} CACHE PATH "made by tools/web/libraries.sh")
foreach(name simdjson meshoptimizer freetype BulletCollision LinearMath sqlite3 sodium mpg123 vorbis)
  add_library(${name} STATIC IMPORTED GLOBAL)
  set_target_properties(${name} PROPERTIES IMPORTED_LOCATION ${WEB_LIBRARIES}/lib/lib${name}.a)
endforeach()
target_link_libraries(BulletCollision INTERFACE LinearMath)
target_compile_definitions(simdjson INTERFACE SIMDJSON_EXCEPTIONS=0)
include_directories(SYSTEM ${WEB_LIBRARIES}/include ${WEB_LIBRARIES}/include/bullet ${WEB_LIBRARIES}/include/freetype2)
add_compile_options(-Wno-unused-private-field -Wno-unused-const-variable -Wno-overloaded-virtual)
set_property(GLOBAL PROPERTY RULE_LAUNCH_COMPILE
  "${CMAKE_COMMAND} -E env EM_COMPILER_WRAPPER=ccache CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1")
# Debian's compiler does not find the parser that it tidies its script with.
set_property(GLOBAL PROPERTY RULE_LAUNCH_LINK "${CMAKE_COMMAND} -E env NODE_PATH=/usr/share/nodejs")
add_link_options(-fwasm-exceptions -lidbfs.js -sENVIRONMENT=web -sMIN_WEBGL_VERSION=2 -sMAX_WEBGL_VERSION=2
  -sFORCE_FILESYSTEM -sINITIAL_MEMORY=256MB -sALLOW_MEMORY_GROWTH -sTOTAL_STACK=1MB
  -sEXPORTED_FUNCTIONS=_main,_malloc,_free -sEXPORTED_RUNTIME_METHODS=FS,IDBFS,addRunDependency,removeRunDependency)
