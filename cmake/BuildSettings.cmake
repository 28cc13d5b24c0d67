# Values that differ between builds, and that no source may hold: signing, channel SDK, texture key.
# A release build names its own file with -DBUILD_SETTINGS=path; without one the sandbox's values serve.
set(settings_file ${BUILD_SETTINGS})
if(NOT settings_file)
  set(settings_file ${CMAKE_SOURCE_DIR}/sandbox/build_settings.cmake)
endif()
include(${settings_file})
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${settings_file})
# One raw literal for each key. Not by list commands: for them a bracket in a key holds it together with the next, and so
# does a backslash at its end.
string(ASCII 1 semicolon)
set(SIGN_KEYS_LIST "${SIGN_KEYS}")
if(SIGN_KEYS MATCHES ";.*;.*;.*;")  # more than stand between four keys: one of them belongs to a key
  string(REPLACE "\\;" "${semicolon}" SIGN_KEYS_LIST "${SIGN_KEYS_LIST}")
endif()
string(REPLACE ";" ")text\", R\"text(" SIGN_KEYS_LIST "${SIGN_KEYS_LIST}")
string(REPLACE "${semicolon}" ";" SIGN_KEYS_LIST "R\"text(${SIGN_KEYS_LIST})text\"")
list(JOIN TEXTURE_KEY_PARTS ", " TEXTURE_KEY_PARTS_LIST)
configure_file(cmake/BuildSettings.h.in ${CMAKE_BINARY_DIR}/settings/BuildSettings.h @ONLY)
add_library(build_settings INTERFACE)
target_include_directories(build_settings INTERFACE ${CMAKE_BINARY_DIR}/settings)
