# Values that differ between builds, and that no source may hold: signing, channel SDK, texture key.
# A release build names its own file with -DBUILD_SETTINGS=path; without one the sandbox's values serve.
set(settings_file ${BUILD_SETTINGS})
if(NOT settings_file)
  set(settings_file ${CMAKE_SOURCE_DIR}/sandbox/build_settings.cmake)
endif()
include(${settings_file})
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${settings_file})

# Whatever is missing would build without a word, and fail the players.
set(incomplete "")
foreach(name SIGN_SALT CHANNEL_APP_KEY CHANNEL_APP_SECRET CHANNEL_PRIVATE_KEY CHANNEL_LOGIN_SERVER)
  if("${${name}}" STREQUAL "")
    string(APPEND incomplete "\n  ${name} is missing")
  endif()
endforeach()

# The keys are counted and written without list commands: for those a bracket in a key holds it together with the next,
# and so does a backslash at its end.
string(ASCII 1 semicolon)
set(keys "${SIGN_KEYS}")
if(keys MATCHES ";.*;.*;.*;")  # more than stand between four keys: one of them belongs to a key
  string(REPLACE "\\;" "${semicolon}" keys "${keys}")
endif()
if(NOT keys MATCHES "^[^;]+;[^;]+;[^;]+;[^;]+$")
  string(APPEND incomplete "\n  SIGN_KEYS has to be four keys; a semicolon in a key is written as \\\\;")
endif()
string(REPLACE ";" ")text\", R\"text(" SIGN_KEYS_LIST "${keys}")
string(REPLACE "${semicolon}" ";" SIGN_KEYS_LIST "R\"text(${SIGN_KEYS_LIST})text\"")

set(number "(0x[0-9a-fA-F]+|[0-9]+)")
if(NOT "${TEXTURE_KEY_PARTS}" MATCHES "^${number};${number};${number};${number}$")
  string(APPEND incomplete "\n  TEXTURE_KEY_PARTS has to be four numbers")
endif()
list(JOIN TEXTURE_KEY_PARTS ", " TEXTURE_KEY_PARTS_LIST)

if(incomplete)
  message(FATAL_ERROR "The build settings in ${settings_file} are not complete:${incomplete}")
endif()

configure_file(cmake/BuildSettings.h.in ${CMAKE_BINARY_DIR}/settings/BuildSettings.h @ONLY)
add_library(build_settings INTERFACE)
target_include_directories(build_settings INTERFACE ${CMAKE_BINARY_DIR}/settings)
