// Only for the checked build: what its leak checker has to know of graphics drivers.

// What a driver allocates can be reached through the driver alone, so once it is unloaded the checker takes all of that
// for lost. Here nothing is ever unloaded.
extern "C" int dlclose(void*) { return 0; }

// The checker notes where a driver keeps what belongs to a single thread, and crashes when that happens to lie at the
// beginning of a page. It finds all the same without.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }
