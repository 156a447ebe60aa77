# Tells a release which build it is (rules/build_id.h). A working copy is "dev" and has no stamp.
if(QUILLHAVEN_DEV)
    return()
endif()

set(QUILLHAVEN_REALM "" CACHE STRING "The realm that the release is made for: a name or a director's address")
set(QUILLHAVEN_LOOKDEV "" CACHE STRING "A look-development round")
set(QUILLHAVEN_PACK_URL "" CACHE STRING "Where the manifest of the character pack lies")
set(QUILLHAVEN_PACK_VERSION "" CACHE STRING "With the two below: the one character pack of this release")
set(QUILLHAVEN_PACK_FILE "" CACHE STRING "Its file")
set(QUILLHAVEN_PACK_BYTES 0 CACHE STRING "Its size")

execute_process(
    COMMAND git rev-parse --short=8 HEAD
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
    OUTPUT_VARIABLE QUILLHAVEN_COMMIT
    OUTPUT_STRIP_TRAILING_WHITESPACE)
string(TOLOWER "quillhaven-${QUILLHAVEN_REALM}-${QUILLHAVEN_COMMIT}" QUILLHAVEN_LABEL)
string(REPLACE "--" "-" QUILLHAVEN_LABEL ${QUILLHAVEN_LABEL})

set(stamp "QUILLHAVEN_PACK_BYTES=${QUILLHAVEN_PACK_BYTES}")
foreach(name COMMIT LABEL REALM LOOKDEV PACK_URL PACK_VERSION PACK_FILE)
    list(APPEND stamp "QUILLHAVEN_${name}=\"${QUILLHAVEN_${name}}\"")
endforeach()
set_source_files_properties(rules/src/wire/build_id.cpp PROPERTIES COMPILE_DEFINITIONS "${stamp}")
