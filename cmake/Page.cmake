# Writes the page of a program, with the sizes of what it fetches: cmake -Dprogram=NAME -P Page.cmake
file(SIZE ${program}.wasm program_bytes)
file(SIZE assets.data title_bytes)
file(SIZE assets/world.pack world_bytes)
configure_file(${CMAKE_CURRENT_LIST_DIR}/../web/page.html ${program}.html @ONLY)
