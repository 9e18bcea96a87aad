/*
 * Handles an item pushed onto a full list, logging before the assertion can end the program.
 */
#include "engine/fixed_list.h"

#include <cassert>

#include "engine/log.h"

namespace engine::detail {

void drop_item(std::size_t room) {
  log_error_once("full list", "A list has room for {} and was given one more, which is lost.", room);
  assert(!"ask full() first");
}

}  // namespace engine::detail
