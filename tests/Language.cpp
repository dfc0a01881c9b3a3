#include <cstdlib>
#include <locale>

// All tests run in a language that writes 1.234,5, as a host may set it for its process. Nothing that is stored, recorded,
// parsed or told may differ by it.
[[maybe_unused]] static const bool isSet = [] {
  setenv("LOCPATH", KELVO_LANGUAGE, true);
  std::locale::global(std::locale(std::locale::classic(), "commas", std::locale::numeric));
  return unsetenv("LOCPATH") == 0;
}();

// The C library keeps what LOCPATH said, and the leak checker would end each program of tests for it.
extern "C" const char* __lsan_default_suppressions();
const char* __lsan_default_suppressions() { return "leak:argz_add_sep"; }
