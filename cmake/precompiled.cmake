# Precompiled headers that ccache can share between checkouts. Those of CMake hold their checkout's path, so no two
# checkouts would share an object. Beside each of ours lies a checksum of its text, which ccache takes in its place.

# The packages whose headers are precompiled. An update leaves the headers' times as they were, but not that of the
# package's list of files. Other packages don't belong here: everything is built again when one of these changes.
set(PACKAGE_LISTS
  libc6-dev linux-libc-dev libstdc++-*-dev libclang-common-*-dev libfmt-dev libgtest-dev libgmock-dev)
list(TRANSFORM PACKAGE_LISTS REPLACE ".+" "/var/lib/dpkg/info/\\0[:.]*list")
file(GLOB PACKAGE_LISTS CONFIGURE_DEPENDS ${PACKAGE_LISTS})

# precompiled_header(NAME HEADER OPTIONS...) makes one for sources that are compiled with OPTIONS.
function(precompiled_header name header)
  set(output ${CMAKE_BINARY_DIR}/${name}.pch)
  set(compile ${CMAKE_CXX_COMPILER} -std=c++20 ${COMMON_OPTIONS} ${ARGN} -I${CMAKE_SOURCE_DIR}/src
              -Wno-pragma-once-outside-header -x c++-header ${CMAKE_SOURCE_DIR}/${header})
  add_custom_command(
    OUTPUT ${output}
    COMMAND ${compile} -fpch-instantiate-templates -MD -MF ${output}.d -o ${output}
    COMMAND ${compile} -E -P -dD -ffile-prefix-map=${CMAKE_SOURCE_DIR}= | sha256sum > ${output}.sum
    DEPENDS ${header} ${PACKAGE_LISTS}
    DEPFILE ${output}.d
    COMMENT "Precompiling ${header} (${name})")
  add_custom_target(${name}_pch DEPENDS ${output})
  set(OPTIONS_${name} ${ARGN} "SHELL:-Xclang -include-pch -Xclang \"${output}\"" PARENT_SCOPE)
endfunction()

# compile_as(TARGET NAME) gives a target the options and the precompiled header of that name.
function(compile_as target name)
  target_compile_options(${target} PRIVATE ${OPTIONS_${name}})
  add_dependencies(${target} ${name}_pch)
  get_target_property(sources ${target} SOURCES)
  set_source_files_properties(${sources} PROPERTIES OBJECT_DEPENDS ${CMAKE_BINARY_DIR}/${name}.pch)
endfunction()
