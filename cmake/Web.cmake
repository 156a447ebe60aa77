# What the browser build needs besides: libraries, a page for each program, and the game's files packed beside it.

set(HOUSE_TESTS "web ")  # before the names of its tests
set(CMAKE_CXX_LINKER_LAUNCHER env NODE_PATH=/usr/share/nodejs)
set(CMAKE_CROSSCOMPILING_EMULATOR node ${CMAKE_SOURCE_DIR}/tests/web/run.mjs)
add_compile_options(-fwasm-exceptions)
add_link_options(-fwasm-exceptions -sALLOW_MEMORY_GROWTH=1 -sEXIT_RUNTIME=1 -sFORCE_FILESYSTEM=1)
if(QUILLHAVEN_DEV)
    add_link_options(-O1 --profiling-funcs)  # links at once, with names in the traces
endif()

# Libraries that are headers alone. The system's include folder as a whole clashes with the toolchain's.
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/include)
foreach(headers glm stb)
    file(CREATE_LINK /usr/include/${headers} ${CMAKE_BINARY_DIR}/include/${headers} SYMBOLIC)
endforeach()
include_directories(SYSTEM ${CMAKE_BINARY_DIR}/include)

set(gtest /usr/src/googletest)
if(EXISTS ${gtest})
    add_library(gmock_main STATIC EXCLUDE_FROM_ALL ${gtest}/googletest/src/gtest-all.cc ${gtest}/googlemock/src/gmock-all.cc
                                                   ${gtest}/googlemock/src/gmock_main.cc)
    target_include_directories(gmock_main PRIVATE ${gtest}/googletest ${gtest}/googlemock)
    target_include_directories(gmock_main SYSTEM PUBLIC ${gtest}/googletest/include ${gtest}/googlemock/include)
    set_property(TARGET gmock_main PROPERTY UNITY_BUILD OFF)
    add_library(GTest::gmock_main ALIAS gmock_main)
endif()

# The game's files, which every program finds under their own paths. The title's come with the program. Those of the
# world follow as one file, and the far ones when they are first shown; the bodies are a pack of the site's.
set(world_files models,ground,sky,faces,effects)
set(far_files fonts/far,sky/far,ui/signs,rugs)
set(left_out */far/* */bodies/* */models/* */ground/* */sky/*.png */faces/* */effects/* */signs/* */rugs/*)
string(REPLACE "," ";" far_folders ${far_files})
foreach(folder ${far_folders})
    list(APPEND copy_far COMMAND ${CMAKE_COMMAND} -E copy_directory ${CMAKE_SOURCE_DIR}/assets/${folder} assets/${folder})
endforeach()
file(GLOB_RECURSE assets CONFIGURE_DEPENDS assets/*)
add_custom_command(
    OUTPUT bin/assets.js bin/assets.data bin/assets/world.pack
    COMMAND /usr/share/emscripten/tools/file_packager assets.data --js-output=assets.js --no-node --from-emcc
            --preload ${CMAKE_SOURCE_DIR}/assets@/assets --exclude ${left_out}
    ${copy_far}
    COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_SOURCE_DIR}/assets/fonts/pixelify_sans.ttf assets/fonts/pixelify_sans.ttf
    COMMAND node ${CMAKE_SOURCE_DIR}/web/pack.mjs assets/world.pack ${CMAKE_SOURCE_DIR}/assets ${world_files} ${far_files}
    COMMAND gzip -9nkf assets.js assets.data assets/world.pack
    WORKING_DIRECTORY ${CMAKE_BINARY_DIR}/bin
    DEPENDS ${assets} web/pack.mjs
    VERBATIM)
add_custom_target(web_assets DEPENDS bin/assets.js)

# Its page knows how much there is to fetch.
function(web_program target)
    add_dependencies(${target} web_assets)
    set_property(TARGET ${target} APPEND PROPERTY LINK_DEPENDS ${CMAKE_SOURCE_DIR}/web/page.html)
    add_custom_command(TARGET ${target} POST_BUILD
        COMMAND ${CMAKE_COMMAND} -Dprogram=${target} -P ${CMAKE_SOURCE_DIR}/cmake/Page.cmake
        WORKING_DIRECTORY ${CMAKE_BINARY_DIR}/bin
        VERBATIM)
endfunction()

# What the site sends packed to whoever takes it so.
function(web_packed target)
    add_custom_command(TARGET ${target} POST_BUILD
        COMMAND gzip -9nkf ${target}.wasm ${target}.js
        WORKING_DIRECTORY ${CMAKE_BINARY_DIR}/bin
        VERBATIM)
endfunction()
