# Tells a release which build it is (rules/wire/build_id.h). A working copy is "dev" and has no stamp.

# What each build runs, since the commit changes between two of them.
if(CMAKE_SCRIPT_MODE_FILE)
    get_filename_component(outside ${SOURCE_DIR} DIRECTORY)
    execute_process(
        COMMAND ${CMAKE_COMMAND} -E env GIT_CEILING_DIRECTORIES=${outside} git rev-parse --short=8 HEAD
        WORKING_DIRECTORY ${SOURCE_DIR}
        OUTPUT_VARIABLE commit
        OUTPUT_STRIP_TRAILING_WHITESPACE)
    if(NOT commit)
        message(FATAL_ERROR "A release is named after its commit. Build it in a git checkout.")
    endif()
    string(TOLOWER "quillhaven-${REALM}-${commit}" label)
    string(REPLACE "--" "-" label ${label})
    file(CONFIGURE OUTPUT ${STAMP} CONTENT "#define QUILLHAVEN_COMMIT \"${commit}\"\n#define QUILLHAVEN_LABEL \"${label}\"\n")
    return()
endif()

if(QUILLHAVEN_DEV)
    return()
endif()

set(QUILLHAVEN_REALM "" CACHE STRING "The realm that the release is made for: a name or a director's address")
set(QUILLHAVEN_LOOKDEV "" CACHE STRING "A look-development round")
set(QUILLHAVEN_PACK_URL "" CACHE STRING "Where the manifest of the character pack lies")
set(QUILLHAVEN_PACK_VERSION "" CACHE STRING "With the two below: the one character pack of this release")
set(QUILLHAVEN_PACK_FILE "" CACHE STRING "Its file")
set(QUILLHAVEN_PACK_BYTES 0 CACHE STRING "Its size")

set(stamp ${CMAKE_BINARY_DIR}/stamp.h)
add_custom_command(
    OUTPUT ${stamp} ${CMAKE_BINARY_DIR}/stamp-each-build  # which never comes to be
    COMMAND ${CMAKE_COMMAND} -DSOURCE_DIR=${CMAKE_SOURCE_DIR} -DREALM=${QUILLHAVEN_REALM} -DSTAMP=${stamp}
            -P ${CMAKE_CURRENT_LIST_FILE}
    VERBATIM)

set(words "QUILLHAVEN_PACK_BYTES=${QUILLHAVEN_PACK_BYTES}")
foreach(name REALM LOOKDEV PACK_URL PACK_VERSION PACK_FILE)
    list(APPEND words "QUILLHAVEN_${name}=\"${QUILLHAVEN_${name}}\"")
endforeach()
set_source_files_properties(rules/src/wire/build_id.cpp PROPERTIES
    COMPILE_DEFINITIONS "${words}" COMPILE_OPTIONS "-include;${stamp}" OBJECT_DEPENDS ${stamp})
