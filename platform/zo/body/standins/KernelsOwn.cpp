/*
 * Finds the definition of a symbol that follows this program's own, or ends the process, so
 * callers never get null.
 */
#include "zo/body/standins/KernelsOwn.h"

#include <dlfcn.h>

#include <Standard_Version.hxx>
#include <cstdio>
#include <cstdlib>

void* zox::FindInKernel(const char* symbol) {
  if (void* const own = dlsym(RTLD_NEXT, symbol)) return own;
  std::fprintf(stderr,
               "The modeling kernel that was found has no function %s, which this program was made for with version "
               "%s. Install that version, or build the program again with the one that is there.\n",
               symbol, OCC_VERSION_COMPLETE);
  // Runs no static destructors, for this can happen while statics are still being made.
  std::_Exit(EXIT_FAILURE);
}
