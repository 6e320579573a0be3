# Flags that hold for every target: the precompiled header is shared, so they must not differ.
add_compile_options(-Wall -Wextra -Werror -fPIC -g1)
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    add_compile_options(-fno-gnu-unique -fpch-preprocess)  # unique symbols would keep a closed library in the process
endif()
if(ZEL_SANITIZE)
    add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=all)
    add_link_options(-fsanitize=address,undefined)
else()
    add_compile_options(-O2 -Wno-restrict -Wno-stringop-overflow)  # gcc 12 warns of texts that can't be that long
endif()
add_link_options(-Wl,-z,defs)

find_program(ZEL_LINKER mold)
if(ZEL_LINKER)
    add_link_options(-fuse-ld=mold)
endif()
set_property(GLOBAL PROPERTY JOB_POOLS linking=1)
set(CMAKE_JOB_POOL_LINK linking)

find_program(ZEL_CCACHE ccache)
if(ZEL_CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${ZEL_CCACHE})
endif()

add_library(precompiled OBJECT ${CMAKE_SOURCE_DIR}/cmake/Precompiled.cpp)
target_precompile_headers(precompiled PRIVATE ${CMAKE_SOURCE_DIR}/cmake/Precompiled.h)
