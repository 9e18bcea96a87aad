// Only for the checked build. What a graphics driver allocates can be reached through the driver alone, so once it is
// unloaded the leak checker takes all of that for lost. Here nothing is ever unloaded.
extern "C" int dlclose(void*) { return 0; }
