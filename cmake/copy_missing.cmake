# Copies the files below FROM into TO, but for those that are there: they have become the operator's own.
file(GLOB_RECURSE offered RELATIVE ${FROM} ${FROM}/*)
foreach(file ${offered})
  if(NOT EXISTS ${TO}/${file})
    get_filename_component(folder ${TO}/${file} DIRECTORY)
    file(MAKE_DIRECTORY ${folder})
    file(COPY_FILE ${FROM}/${file} ${TO}/${file})
  endif()
endforeach()
