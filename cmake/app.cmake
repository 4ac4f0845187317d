# What all targets have in common; a folder's CMakeLists.txt adds only its own.

function(app_settings target)
  # The same flags everywhere, so that all targets can share one precompiled header.
  set_target_properties(${target} PROPERTIES POSITION_INDEPENDENT_CODE OFF DEFINE_SYMBOL "")
  target_compile_options(${target} PRIVATE -fPIC)
  target_compile_options(${target} PRIVATE -Wall -Wextra -Wpedantic)
  if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
    # ccache needs -fpch-preprocess to work with precompiled headers.
    target_compile_options(${target} PRIVATE -Wshadow=local -fpch-preprocess)
  endif()
  target_include_directories(${target} PUBLIC ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR})
  if(SANITIZE)
    target_compile_options(${target} PUBLIC -fsanitize=address,undefined -fno-sanitize-recover=undefined)
    # With the sanitizers' checks the compiler no longer sees which variables are set.
    target_compile_options(${target} PRIVATE $<$<CXX_COMPILER_ID:GNU>:-Wno-maybe-uninitialized>)
    target_link_options(${target} PUBLIC -fsanitize=address,undefined)
  endif()
  if(FUZZ)
    target_compile_options(${target} PUBLIC -fsanitize=fuzzer-no-link)
  endif()
endfunction()

# Holds the precompiled header of everything that may use widgets.
add_library(headers OBJECT ${CMAKE_SOURCE_DIR}/cmake/widgets.cpp)
app_settings(headers)
target_link_libraries(headers PRIVATE Qt6::Widgets)
target_precompile_headers(headers PRIVATE ${CMAKE_SOURCE_DIR}/cmake/widgets.h)

# The definitions in a folder's grids/, built into its library under :/grids.
function(app_grids target)
  file(GLOB grids CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} grids/*.grid)
  if(grids)
    qt_add_resources(${target} ${target}_grids PREFIX / FILES ${grids})
  endif()
endfunction()

# app_use_grids(test_uibase masterfile d_cx_kh …): definitions of a folder that the target does not link.
function(app_use_grids target folder)
  list(TRANSFORM ARGN REPLACE "(.+)" "${CMAKE_SOURCE_DIR}/src/${folder}/grids/\\1.grid")
  qt_add_resources(${target} ${target}_${folder}_grids PREFIX / BASE ${CMAKE_SOURCE_DIR}/src/${folder} FILES ${ARGN})
endfunction()

# app_library(term USES templates u_month.cpp …): the shared library of a folder.
# USES names the next lower library, which brings all below it.
function(app_library name)
  cmake_parse_arguments(arg "" "USES" "" ${ARGN})
  add_library(${name} SHARED ${arg_UNPARSED_ARGUMENTS})
  app_settings(${name})
  app_grids(${name})
  target_link_libraries(${name} PUBLIC ${arg_USES})
  target_precompile_headers(${name} REUSE_FROM headers)
  set_property(GLOBAL APPEND PROPERTY folders ${name})
endfunction()

# app_program(trade main.cpp): a program of all folders. It contains their code instead of loading
# their libraries, which saves a sixth of the time to its first window.
function(app_program name)
  get_property(folders GLOBAL PROPERTY folders)
  list(TRANSFORM folders REPLACE ".+" "$<TARGET_OBJECTS:\\0>")
  add_executable(${name} ${ARGN} ${folders} $<TARGET_OBJECTS:engine>)
  app_settings(${name})
  target_link_libraries(${name} PRIVATE
      Qt6::Widgets Qt6::DBus Qt6::Svg Fontconfig::Fontconfig SQLite::SQLite3 ICU::uc ICU::i18n
      Cups::Cups PkgConfig::libpq PkgConfig::sodium xcb)
  target_precompile_headers(${name} REUSE_FROM headers)
  add_dependencies(${name} dbserver usersdemo)
endfunction()

# app_test_program(test_network crashes.cpp …): tests, with the main and the precompiled header that all share.
function(app_test_program name)
  add_executable(${name} ${ARGN})
  app_settings(${name})
  target_link_libraries(${name} PRIVATE testmain)
  target_precompile_headers(${name} REUSE_FROM testmain)
endfunction()

# app_test(platform value/decimal.cpp …): one program with all tests of a folder.
function(app_test library)
  app_test_program(test_${library} ${ARGN})
  target_link_libraries(test_${library} PRIVATE ${library})
  if(NOT library STREQUAL platform)
    add_dependencies(test_${library} company_template) # CompanyTest copies the template
  endif()
  add_test(NAME ${library} COMMAND test_${library})
endfunction()
