# Values that differ between builds, and that no source may hold: signing, channel SDK, texture key.
# A release build names its own file with -DBUILD_SETTINGS=path; without one the sandbox's values serve.
set(settings_file ${BUILD_SETTINGS})
if(NOT settings_file)
  set(settings_file ${CMAKE_SOURCE_DIR}/sandbox/build_settings.cmake)
endif()
include(${settings_file})
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${settings_file})
list(TRANSFORM SIGN_KEYS REPLACE "(.+)" "\"\\1\"" OUTPUT_VARIABLE SIGN_KEYS_LIST)
list(JOIN SIGN_KEYS_LIST ", " SIGN_KEYS_LIST)
list(JOIN TEXTURE_KEY_PARTS ", " TEXTURE_KEY_PARTS_LIST)
configure_file(cmake/BuildSettings.h.in ${CMAKE_BINARY_DIR}/settings/BuildSettings.h @ONLY)
add_library(build_settings INTERFACE)
target_include_directories(build_settings INTERFACE ${CMAKE_BINARY_DIR}/settings)
