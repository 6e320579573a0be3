# Builds a module for the product (docs/modules.md). Also for folders outside of this project, once ./run has built it:
#
#   include(<this checkout>/cmake/Module.cmake)
#   zel_module(Tables)
#
# Compiles the sources beside the calling CMakeLists.txt into Tables.qpo, and puts the folder "resources" beside it.
set(ZEL_CHECKOUT ${CMAKE_CURRENT_LIST_DIR}/..)

function(zel_module name)
    file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
    add_library(${name} MODULE ${sources})
    set_target_properties(${name} PROPERTIES PREFIX "" SUFFIX .qpo CXX_STANDARD 20 CXX_EXTENSIONS OFF
        LIBRARY_OUTPUT_DIRECTORY ${CMAKE_CURRENT_BINARY_DIR})
    target_include_directories(${name} PRIVATE ${ZEL_CHECKOUT}/platform ${ZEL_CHECKOUT})
    if(TARGET ZelCore)  # part of the normal build
        target_precompile_headers(${name} REUSE_FROM precompiled)
        target_link_libraries(${name} PRIVATE ZelCore ZelBase xohost)
    else()
        set(libraries ${ZEL_CHECKOUT}/build/release/bin)
        if(NOT EXISTS ${libraries}/ZelCore.qpo)
            message(FATAL_ERROR "Build the product first: start ${ZEL_CHECKOUT}/run")
        endif()
        target_precompile_headers(${name} PRIVATE ${ZEL_CHECKOUT}/cmake/Precompiled.h)
        if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
            target_compile_options(${name} PRIVATE -fno-gnu-unique)  # otherwise it can't be unloaded
        endif()
        target_link_libraries(${name} PRIVATE ${libraries}/ZelCore.qpo ${libraries}/ZelBase.vrk ${libraries}/libxohost.so)
    endif()
    if(EXISTS ${CMAKE_CURRENT_SOURCE_DIR}/resources)
        file(CREATE_LINK ${CMAKE_CURRENT_SOURCE_DIR}/resources ${CMAKE_CURRENT_BINARY_DIR}/resources SYMBOLIC)
    endif()
endfunction()
