# Copies into the program folder TO what becomes the operator's own and isn't there yet: what he has entered in the program
# folder FROM, and then what he starts with, from its starter/. Both folders may be the same.
cmake_policy(VERSION 3.25)
file(GLOB own RELATIVE ${FROM}/starter ${FROM}/starter/*)
string(REPLACE ";" "|" own "${own}")
foreach(source ${FROM} ${FROM}/starter)
  file(GLOB_RECURSE files RELATIVE ${source} ${source}/*)
  list(FILTER files INCLUDE REGEX "^(${own})(/|$)")
  foreach(file ${files})
    # A link to a program in pos/ is a machine that he has chosen there. Others may lead to a disk that isn't there now.
    if(EXISTS ${TO}/${file} OR IS_SYMLINK ${TO}/${file} OR (file MATCHES "^pos/[^.]+$" AND IS_SYMLINK ${source}/${file}))
      continue()
    endif()
    get_filename_component(folder ${TO}/${file} DIRECTORY)
    file(COPY ${source}/${file} DESTINATION ${folder})
  endforeach()
endforeach()
