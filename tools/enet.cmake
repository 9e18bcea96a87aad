# What stands beneath ENet, its sockets, clock and memory, are functions of ours (engine/net/connections.cpp). A library
# that was linked to keep to its own, as Ubuntu links all, never calls them. There ENet is built from its source.
include(CheckCXXSourceRuns)
set(CMAKE_REQUIRED_LIBRARIES enet)
check_cxx_source_runs([[
#include <enet/enet.h>
extern "C" ENetSocket enet_socket_create(ENetSocketType) { return ENET_SOCKET_NULL; }
int main() { return enet_host_create(nullptr, 1, 1, 0, 0) != nullptr; }
]] ENET_CALLS_OURS)
unset(CMAKE_REQUIRED_LIBRARIES)
if(ENET_CALLS_OURS)
  return()
endif()

set(url https://github.com/lsalzman/enet/archive/refs/tags/v1.3.18.tar.gz)
set(archive ${CMAKE_SOURCE_DIR}/build/enet-1.3.18.tar.gz)  # for all build folders
if(NOT EXISTS ${archive})
  file(DOWNLOAD ${url} ${archive} STATUS status TIMEOUT 60)
endif()
file(SHA256 ${archive} hash)
if(NOT hash STREQUAL 28603c895f9ed24a846478180ee72c7376b39b4bb1287b73877e5eae7d96b0dd)
  file(REMOVE ${archive})
  message(FATAL_ERROR "ENet's source, which this system needs, can't be fetched now (${status}). Connect to the "
                      "internet and start again, or save ${url} as ${archive} yourself.")
endif()
file(ARCHIVE_EXTRACT INPUT ${archive} DESTINATION ${CMAKE_BINARY_DIR})

enable_language(C)
set(files compress host list packet peer protocol)
list(TRANSFORM files REPLACE ".+" "${CMAKE_BINARY_DIR}/enet-1.3.18/\\0.c")
add_library(enet STATIC ${files})
target_include_directories(enet SYSTEM PUBLIC ${CMAKE_BINARY_DIR}/enet-1.3.18/include)
set_target_properties(enet PROPERTIES COMPILE_OPTIONS -w)  # in place of ours: its warnings aren't for us
