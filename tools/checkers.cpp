// Only for the checked build: what its checkers have to know of this system.

// What a driver allocates can be reached through the driver alone, so once it is unloaded the leak checker takes all of
// that for lost. Here nothing is ever unloaded.
extern "C" int dlclose(void*) { return 0; }

// The leak checker notes where a driver keeps what belongs to a single thread, and crashes when that happens to lie at
// the beginning of a page. It finds all the same without.
// Functions and lines in reports come from llvm's tool or, where that is missing, from the one that came with g++.
extern "C" const char* __asan_default_options() {
  return "intercept_tls_get_addr=0:allow_addr2line=1:print_suppressions=0";
}

// SDL never closes its connection to the desktop.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus-1"; }
