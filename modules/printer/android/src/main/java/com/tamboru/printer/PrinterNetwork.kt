package com.tamboru.printer

import android.content.Context
import android.net.ConnectivityManager
import android.net.Network
import android.net.NetworkCapabilities
import java.net.InetAddress
import java.net.Socket

/**
 * Binds a new socket to the Wi-Fi or Ethernet network that reaches the printer. Returns false if
 * the socket stays unbound, and so uses the default network.
 */
fun bindToPrinterNetwork(context: Context, socket: Socket, printer: InetAddress): Boolean {
  val manager = context.getSystemService(Context.CONNECTIVITY_SERVICE) as ConnectivityManager
  val default = manager.activeNetwork
  // The replacement for the deprecated `allNetworks` is a callback, which would have to be
  // registered all the time.
  @Suppress("DEPRECATION")
  val routes = manager.allNetworks.map { network ->
    PrinterRoute(
      network,
      kindOf(manager.getNetworkCapabilities(network)),
      findPrefix(manager, network, printer),
      network == default,
    )
  }
  val isPrivateAddress = printer.isSiteLocalAddress || printer.isLinkLocalAddress
  val network = chooseNetwork(routes, isPrivateAddress) ?: return false
  network.bindSocket(socket)
  return true
}

/** Checks for a VPN first, because a VPN also has the transport of the network below it. */
private fun kindOf(capabilities: NetworkCapabilities?): NetworkKind = when {
  capabilities == null -> NetworkKind.OTHER
  capabilities.hasTransport(NetworkCapabilities.TRANSPORT_VPN) -> NetworkKind.VPN
  capabilities.hasTransport(NetworkCapabilities.TRANSPORT_WIFI) -> NetworkKind.LOCAL
  capabilities.hasTransport(NetworkCapabilities.TRANSPORT_ETHERNET) -> NetworkKind.LOCAL
  else -> NetworkKind.OTHER
}

private fun findPrefix(manager: ConnectivityManager, network: Network, printer: InetAddress): Int? =
  manager.getLinkProperties(network)?.routes
    ?.filter { it.matches(printer) }
    ?.maxOfOrNull { it.destination.prefixLength }
