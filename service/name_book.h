// Finds captains by their names, and tells which names are free. What names look like may change with each program that
// starts, so it stands in memory only.
#pragma once

#include "service/database.h"

namespace kav::service {

using CaptainId = std::int64_t;  // in the database; 0: nobody

class NameBook {
 public:
  explicit NameBook(Database& db);  // reads the names of all captains

  // Who is called so; or else, since people type it in their own way, whose name looks like it.
  CaptainId find(std::string_view name);
  bool is_free(std::string_view name, CaptainId captain);  // for him
  void note(CaptainId captain, std::string_view name);     // is his from now on; or, for 0, nobody's ever again

 private:
  Database& _db;
};

}  // namespace kav::service
