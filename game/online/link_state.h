#pragma once

namespace kav {

// How well a captain's session hears its server.
enum class LinkState {
  CONNECTING,
  LIVE,
  SUSPECT,  // no snapshot has come for a second
  RECONNECTING,
  SYNCING,  // connected again, but without a snapshot yet
  LOST,
};

}  // namespace kav
