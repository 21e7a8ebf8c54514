# One library per feature folder. A library sees the headers of its own top folder and of the layers it names, nothing
# else: each top folder is staged alone, so an include against the layers finds no file.

set(STAGE ${CMAKE_BINARY_DIR}/include)

# layer(engine)  or  layer(core engine foundation ...): declares a top folder and all that it may include.
function(layer name)
  file(MAKE_DIRECTORY ${STAGE}/${name})
  file(CREATE_LINK ${CMAKE_SOURCE_DIR}/src/${name} ${STAGE}/${name}/${name} SYMBOLIC)
  add_library(${name}_headers INTERFACE)
  foreach(seen ${name} ${ARGN})
    target_include_directories(${name}_headers INTERFACE ${STAGE}/${seen})
  endforeach()
endfunction()

# feature(engine/scene [LIBS box2d::box2d ...]): the object library engine_scene of all sources in the folder.
# An object library keeps components that only content files name.
function(feature folder)
  cmake_parse_arguments(ARG "" "" "LIBS" ${ARGN})
  string(REPLACE "/" "_" name ${folder})
  string(REGEX MATCH "^[^/]+" top ${folder})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${folder}/*.cpp)
  if(NOT sources)
    return()
  endif()
  add_library(${name} OBJECT ${sources})
  target_link_libraries(${name} PUBLIC ${top}_headers ${ARG_LIBS})
  if(name STREQUAL engine_core)
    target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/src/engine/core/Game.h)
  else()
    target_precompile_headers(${name} REUSE_FROM engine_core)
  endif()
  set_property(GLOBAL APPEND PROPERTY FEATURES ${name})
endfunction()

# program(name sources...): links every feature. What it draws and plays is made first.
function(program name)
  add_executable(${name} ${ARGN})
  get_property(features GLOBAL PROPERTY FEATURES)
  target_link_libraries(${name} PRIVATE ${features})
  target_precompile_headers(${name} REUSE_FROM engine_core)
  add_dependencies(${name} content)
endfunction()
