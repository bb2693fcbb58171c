# Joins neighbouring sources of a top folder into larger ones, which more than halves a build from scratch. It is too
# slow for single changes.

set(JOINED_BYTES 40000)

# join_sources(RESULT SOURCES...) gives what to compile in place of SOURCES. A joined source is named after its first one.
# Those that APART names stay as they are.
function(join_sources result)
  set(compiled)
  while(ARGN)
    list(GET ARGN 0 name)
    string(REGEX MATCH "^[a-z]+/[a-z]+" top ${name})
    set(joined)
    set(text)
    set(size 0)
    while(size LESS JOINED_BYTES AND "${ARGN}" MATCHES "^${top}/")
      list(POP_FRONT ARGN source)
      file(SIZE ${source} bytes)
      math(EXPR size "${size} + ${bytes}")
      list(APPEND joined ${source})
      string(REGEX REPLACE "^src/" "" included ${source})
      string(APPEND text "#include \"${included}\"\n")
    endwhile()
    if(name IN_LIST APART)
      list(APPEND compiled ${joined})
    else()
      file(CONFIGURE OUTPUT joined/${name} CONTENT "${text}")
      list(APPEND compiled ${CMAKE_BINARY_DIR}/joined/${name})
    endif()
  endwhile()
  set(${result} ${compiled} PARENT_SCOPE)
endfunction()
