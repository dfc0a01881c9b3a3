# Numbers and letters are the same in every language that a host sets for its process: what depends on it is called only
# where it is given. For the others there are HWxStream, HWxFormat and HWxText.
cmake_policy(VERSION 3.25)
set(numbers "[vsnw]*printf|[vsw]*scanf|sto(f|d|ld)|atof|(str|wcs)to(f|d|ld)")
set(letters "isw?(al|lo|pr|pu|up)[a-z]+|tow?(low|upp)er")
set(streams "std::w?[io]?(string|f)stream[^a-z>&]")
file(GLOB_RECURSE sources ${SOURCE}/platform/*.cpp ${SOURCE}/platform/*.h ${SOURCE}/part/*.cpp ${SOURCE}/part/*.h)
list(FILTER sources EXCLUDE REGEX "/HWx(Stream.h|Format.cpp|Text.cpp)$")
foreach(source IN LISTS sources)
  file(STRINGS ${source} lines REGEX "(^|[^A-Za-z0-9_])(${numbers}|${letters}) *[(),]|(^|[^<])${streams}")
  if(lines)
    message(SEND_ERROR "${source} depends on the language of the process:\n${lines}")
  endif()
endforeach()
