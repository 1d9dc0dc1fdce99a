# Helpers that the folders below use to list their sources and tests.

find_program (MOLD mold)
if (MOLD)
    add_link_options (-fuse-ld=mold)
endif ()

if (CALYTH_SANITIZE)
    add_compile_options (-fsanitize=${CALYTH_SANITIZE} -fno-omit-frame-pointer)
    add_link_options (-fsanitize=${CALYTH_SANITIZE})
endif ()

# The longest that one test may take. The thread sanitizer makes them many times slower.
set (calythTestSeconds 300)
if (CALYTH_SANITIZE STREQUAL "thread")
    set (calythTestSeconds 900)
endif ()

# What the framework recommends for its users, spelled out because the DSP library is built without it.
set (calythWarnings -Wall -Wextra -Wstrict-aliasing -Wuninitialized -Wunused-parameter -Wsign-compare -Wsign-conversion
     -Wunreachable-code -Wcast-align -Wno-implicit-fallthrough -Wno-ignored-qualifiers
     -Wswitch-enum -Wredundant-decls -Wno-strict-overflow -Wshadow
     $<$<COMPILE_LANGUAGE:CXX>:-Woverloaded-virtual> $<$<COMPILE_LANGUAGE:CXX>:-Wreorder>
     $<$<COMPILE_LANGUAGE:CXX>:-Wzero-as-null-pointer-constant>)
if (CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    list (APPEND calythWarnings -Wno-maybe-uninitialized)
endif ()
# GCC 12 finds overlaps inside std::string's own operators (GCC bug 105651).
if (CMAKE_CXX_COMPILER_ID STREQUAL "GNU" AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
    list (APPEND calythWarnings -Wno-restrict)
endif ()
# Version 8 of the framework deprecates the only ways in which version 7 makes and measures fonts.
if (JUCE_VERSION VERSION_GREATER_EQUAL 8)
    list (APPEND calythWarnings -Wno-deprecated-declarations)
endif ()
if (CALYTH_WERROR)
    list (APPEND calythWarnings -Werror)
endif ()

# Sources of the plug-in's shared code. The framework's own modules are compiled in the same target, so the
# warnings are set for each of our files.
function (calyth_sources)
    target_sources (Calyth PRIVATE ${ARGN})
    foreach (file ${ARGN})
        if (file MATCHES "\\.cpp$")
            set_source_files_properties (${file} TARGET_DIRECTORY Calyth PROPERTIES
                                         COMPILE_OPTIONS "${calythWarnings}")
        endif ()
    endforeach ()
endfunction ()

# A test program test_<folder> that links the plug-in's shared code.
function (calyth_add_test folder)
    add_executable (test_${folder} ${ARGN} ${PROJECT_SOURCE_DIR}/tests/main.cpp)
    target_compile_options (test_${folder} PRIVATE ${calythWarnings})
    target_include_directories (test_${folder} PRIVATE ${PROJECT_SOURCE_DIR} ${PROJECT_SOURCE_DIR}/src)
    target_link_libraries (test_${folder} PRIVATE Calyth GTest::gtest)
    gtest_discover_tests (test_${folder} TEST_PREFIX ${folder}. DISCOVERY_TIMEOUT 60 PROPERTIES
                          TIMEOUT ${calythTestSeconds})
endfunction ()

# A test program test_<folder> for code that stands without the framework: it links the DSP library and nothing else.
function (calyth_add_dsp_test folder)
    add_executable (test_${folder} ${ARGN})
    target_compile_options (test_${folder} PRIVATE ${calythWarnings})
    target_include_directories (test_${folder} PRIVATE ${PROJECT_SOURCE_DIR})
    target_link_libraries (test_${folder} PRIVATE calyth_dsp GTest::gtest_main)
    gtest_discover_tests (test_${folder} TEST_PREFIX ${folder}. DISCOVERY_TIMEOUT 60 PROPERTIES TIMEOUT 300)
endfunction ()

# A benchmark that links one of our libraries.
function (calyth_add_benchmark name library)
    find_package (benchmark REQUIRED)
    add_executable (${name} ${ARGN})
    target_compile_options (${name} PRIVATE ${calythWarnings})
    target_include_directories (${name} PRIVATE ${PROJECT_SOURCE_DIR})
    target_link_libraries (${name} PRIVATE ${library} benchmark::benchmark)
endfunction ()
