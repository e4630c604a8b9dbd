package com.tamboru.printer

/** `LOCAL` is Wi-Fi or Ethernet. `OTHER` is mostly mobile data. */
enum class NetworkKind { LOCAL, VPN, OTHER }

/** One of the tablet's networks, with its route to a printer. */
class PrinterRoute<Network>(
  val network: Network,
  val kind: NetworkKind,
  /**
   * The length of the route's network prefix: 0 for a default route, null if no route leads to the
   * printer.
   */
  val prefix: Int?,
  /** Whether Android uses this network for sockets that aren't bound to one. */
  val isDefault: Boolean,
)

/**
 * Chooses the Wi-Fi or Ethernet network to which a printer's socket must be bound. Returns null if
 * the default network is as good, or if no such network reaches the printer. This is needed because
 * Android makes mobile data the default network when the Wi-Fi has no internet.
 */
fun <Network> chooseNetwork(
  routes: List<PrinterRoute<Network>>,
  isPrivateAddress: Boolean,
): Network? {
  val rank = { route: PrinterRoute<Network> -> rankOf(route, isPrivateAddress) }
  val best = routes.filter { it.kind == NetworkKind.LOCAL }.maxByOrNull(rank) ?: return null
  val default = routes.firstOrNull { it.isDefault }
  return best.network.takeIf { rank(best) > (default?.let(rank) ?: NO_ROUTE) }
}

private const val NO_ROUTE = -1

private fun rankOf(route: PrinterRoute<*>, isPrivateAddress: Boolean): Int = when {
  route.prefix == null -> NO_ROUTE
  // If the default network is a VPN with a route to the printer, it is used.
  route.kind == NetworkKind.VPN -> Int.MAX_VALUE
  route.prefix > 0 -> route.prefix
  // If only a default route matches, a private address is expected behind the shop's router. For a
  // public one, Android's default network is used.
  isPrivateAddress == (route.kind == NetworkKind.LOCAL) -> 0
  else -> NO_ROUTE
}
