# Flags that hold for every target: the precompiled header is shared, so they must not differ.
add_compile_options(-Wall -Wextra -fPIC -g1)
if(ZEL_WARNINGS_FATAL)
    add_compile_options(-Werror)
endif()
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    add_compile_options(-fno-gnu-unique -fpch-preprocess)  # unique symbols would keep a closed library in the process
endif()
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU" AND CMAKE_UNITY_BUILD)
    add_compile_options(-Wno-subobject-linkage)  # gcc takes the sources that a unity build includes for headers
endif()
if(ZEL_SANITIZE)
    add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=all)
    add_link_options(-fsanitize=address,undefined)
elseif(ZEL_OPTIMIZE)
    add_compile_options(-O2 -Wno-restrict -Wno-stringop-overflow)  # gcc 12 warns of texts that can't be that long
endif()
add_link_options(-Wl,-z,defs)

find_program(ZEL_LINKER mold)
if(ZEL_LINKER)
    add_link_options(-fuse-ld=mold)
endif()
set_property(GLOBAL PROPERTY JOB_POOLS linking=2)
set(CMAKE_JOB_POOL_LINK linking)

# The compiled header differs each time it is made. The cache hashes its source (the ".sum" file) instead, so that
# checkouts in different folders share their results. Those of ./run and ./test --quick don't, since their joined sources
# name the folder. Headers that change during a compilation must keep its result out of the cache, so their times are not
# ignored.
find_program(ZEL_CCACHE ccache)
if(ZEL_CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1
        CCACHE_PCH_EXTSUM=1 CCACHE_SLOPPINESS=pch_defines,time_macros
        ${ZEL_CCACHE})
    configure_file(${CMAKE_SOURCE_DIR}/cmake/Precompiled.h
        ${CMAKE_BINARY_DIR}/CMakeFiles/precompiled.dir/cmake_pch.hxx.gch.sum COPYONLY)
endif()

add_library(precompiled OBJECT ${CMAKE_SOURCE_DIR}/cmake/Precompiled.cpp)
target_precompile_headers(precompiled PRIVATE ${CMAKE_SOURCE_DIR}/cmake/Precompiled.h)
