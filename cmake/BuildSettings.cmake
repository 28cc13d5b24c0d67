# Secret values that differ between builds and must not be part of the source code: signing keys, channel SDK values and
# the texture key. Release builds set their own file with -DBUILD_SETTINGS=path. By default, the sandbox's file is used.
set(settings_file ${BUILD_SETTINGS})
if(NOT settings_file)
  set(settings_file ${CMAKE_SOURCE_DIR}/sandbox/build_settings.cmake)
endif()
include(${settings_file})
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${settings_file})

# Check the values here: if one is missing, the game still compiles, but doesn't work.
set(incomplete "")
foreach(name SIGN_SALT CHANNEL_APP_KEY CHANNEL_APP_SECRET CHANNEL_PRIVATE_KEY CHANNEL_LOGIN_SERVER)
  if("${${name}}" STREQUAL "")
    string(APPEND incomplete "\n  ${name} is missing")
  endif()
endforeach()

# Check and convert the keys as a single string, because list commands merge a key with the next one if it contains an
# opening bracket or ends with a backslash.
string(ASCII 1 semicolon)
set(keys "${SIGN_KEYS}")
if(keys MATCHES ";.*;.*;.*;")  # more separators than four keys need, so a key contains a semicolon
  string(REPLACE "\\;" "${semicolon}" keys "${keys}")
endif()
if(NOT keys MATCHES "^[^;]+;[^;]+;[^;]+;[^;]+$")
  string(APPEND incomplete "\n  SIGN_KEYS must contain four keys. In a key, write a semicolon as \\\\;")
endif()
string(REPLACE ";" ")text\", R\"text(" SIGN_KEYS_LIST "${keys}")
string(REPLACE "${semicolon}" ";" SIGN_KEYS_LIST "R\"text(${SIGN_KEYS_LIST})text\"")

set(number "(0x[0-9a-fA-F]+|[0-9]+)")
if(NOT "${TEXTURE_KEY_PARTS}" MATCHES "^${number};${number};${number};${number}$")
  string(APPEND incomplete "\n  TEXTURE_KEY_PARTS must contain four numbers")
endif()
list(JOIN TEXTURE_KEY_PARTS ", " TEXTURE_KEY_PARTS_LIST)

if(incomplete)
  message(FATAL_ERROR "The build settings in ${settings_file} are incomplete:${incomplete}")
endif()

configure_file(cmake/BuildSettings.h.in ${CMAKE_BINARY_DIR}/settings/BuildSettings.h @ONLY)
add_library(build_settings INTERFACE)
target_include_directories(build_settings INTERFACE ${CMAKE_BINARY_DIR}/settings)
