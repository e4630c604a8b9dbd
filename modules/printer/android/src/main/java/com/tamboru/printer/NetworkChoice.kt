package com.tamboru.printer

/** `LOCAL` is Wi-Fi or Ethernet, `OTHER` above all mobile data. */
enum class NetworkKind { LOCAL, VPN, OTHER }

/** One of the tablet's networks, with its route to a printer. */
class PrinterRoute<Network>(
  val network: Network,
  val kind: NetworkKind,
  /** How many bits of the printer's address the route names: 0 for a default route, null without any route. */
  val prefix: Int?,
  /** Whether Android uses this network for sockets that aren't bound to one. */
  val isDefault: Boolean,
)

/**
 * Chooses the Wi-Fi or Ethernet network that a printer's socket has to be bound to; null if the default network is as
 * good, or none reaches the printer. Once the Wi-Fi has no internet, Android makes mobile data the default network.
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
  // A VPN is there to carry all that it has a route for.
  route.kind == NetworkKind.VPN -> Int.MAX_VALUE
  route.prefix > 0 -> route.prefix
  // The shop's router leads to its other subnets, and mobile data to public addresses.
  isPrivateAddress == (route.kind == NetworkKind.LOCAL) -> 0
  else -> NO_ROUTE
}
