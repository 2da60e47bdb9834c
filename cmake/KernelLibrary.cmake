# All OpenCL kernels as one text within the program.

set(source_folder ${PROJECT_SOURCE_DIR}/src)
set(text ${CMAKE_CURRENT_BINARY_DIR}/KernelLibrary.cpp)
set(flatten ${PROJECT_SOURCE_DIR}/tools/flatten-kernels)
file(GLOB kernels CONFIGURE_DEPENDS RELATIVE ${source_folder} ${source_folder}/framework/shaders/opencl/*.cl)
file(GLOB headers CONFIGURE_DEPENDS ${source_folder}/framework/shaders/shared/*.h ${source_folder}/gpu/kernels/*.h)
list(TRANSFORM kernels PREPEND ${source_folder}/ OUTPUT_VARIABLE kernel_files)
add_custom_command(OUTPUT ${text} COMMAND ${flatten} ${kernels} > ${text}
    DEPENDS ${flatten} ${kernel_files} ${headers} WORKING_DIRECTORY ${source_folder})
target_sources(gpu PRIVATE ${text})
