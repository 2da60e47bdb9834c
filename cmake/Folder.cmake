# One target a source folder. Sources, tests and benches are found by place, so that a new file needs no line here.

set(ORVITONE_SANITIZE "" CACHE STRING "Sanitizers to build with, such as address,undefined")

add_library(orvitone_options INTERFACE)
target_compile_features(orvitone_options INTERFACE cxx_std_23)
target_compile_options(orvitone_options INTERFACE
    -Wall -Wextra -Wpedantic -Wshadow -Wnon-virtual-dtor -Woverloaded-virtual -Wimplicit-fallthrough
    -Wformat=2 -Werror)
target_include_directories(orvitone_options INTERFACE ${PROJECT_SOURCE_DIR}/src)
target_compile_definitions(orvitone_options INTERFACE QT_NO_KEYWORDS QT_NO_CAST_FROM_ASCII
    CL_TARGET_OPENCL_VERSION=120
    # Deeply nested JSON would overflow the stack of the recursive parser. One setting for the whole program, since
    # the parser is a template that every source shares.
    "RAPIDJSON_PARSE_DEFAULT_FLAGS=kParseFullPrecisionFlag|kParseNanAndInfFlag|kParseIterativeFlag")
if(ORVITONE_SANITIZE)
    target_compile_options(orvitone_options INTERFACE -fsanitize=${ORVITONE_SANITIZE} -fno-omit-frame-pointer)
    target_link_options(orvitone_options INTERFACE -fsanitize=${ORVITONE_SANITIZE})
endif()

# orvitone_folder(NAME [PATH folder] [USES target...] [PRIVATE_USES target...] [PCH header...])
# builds src/<folder>/*.cpp; the folder is the target's name unless PATH gives it.
function(orvitone_folder name)
    cmake_parse_arguments(ARG "" "PATH" "USES;PRIVATE_USES;PCH" ${ARGN})
    if(NOT ARG_PATH)
        set(ARG_PATH ${name})
    endif()
    set(folder ${PROJECT_SOURCE_DIR}/src/${ARG_PATH})
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.h)
    add_library(${name} STATIC ${sources})
    set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
    target_link_libraries(${name} PUBLIC ${ARG_USES} PRIVATE orvitone_options ${ARG_PRIVATE_USES})
    # Ninja doesn't run moc again for a header that is new in the list, unless this is missing.
    file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${name}_autogen/timestamp)
    if(ARG_PCH)
        target_precompile_headers(${name} PRIVATE ${ARG_PCH})
    endif()
endfunction()

# orvitone_tests(FOLDER USES target... [MAIN file] [NEEDS target...])
# builds tests/<folder>/*.cpp to one program, which CTest runs as one test, so that all its cases share one start of the
# application and of the GPU. MAIN is another start than that of tests/support/main.cpp, for folders without one of their
# own; NEEDS names what must be made before the program runs.
function(orvitone_tests folder)
    cmake_parse_arguments(ARG "" "MAIN" "USES;NEEDS" ${ARGN})
    string(REPLACE "/" "_" name test_${folder})
    file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tests/${folder}/*.cpp
         ${PROJECT_SOURCE_DIR}/tests/${folder}/*.h)
    add_executable(${name} ${sources} ${ARG_MAIN})
    target_link_libraries(${name} PRIVATE ${ARG_USES} test_support orvitone_options)
    target_precompile_headers(${name} REUSE_FROM test_support)
    if(ARG_NEEDS)
        add_dependencies(${name} ${ARG_NEEDS})
    endif()
    add_test(NAME ${folder} COMMAND ${name})
    # Those with windows would take the keyboard from each other.
    if(folder MATCHES "^(app|commands|program|ui)")
        set_tests_properties(${folder} PROPERTIES RESOURCE_LOCK keyboard)
    endif()
endfunction()

# orvitone_bench(NAME USES target...) builds bench/<name>.cpp to build/bench/<name>.
function(orvitone_bench name)
    cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
    add_executable(bench_${name} ${PROJECT_SOURCE_DIR}/bench/${name}.cpp)
    target_link_libraries(bench_${name} PRIVATE ${ARG_USES} orvitone_options)
    set_target_properties(bench_${name} PROPERTIES
        OUTPUT_NAME ${name} RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bench)
endfunction()
