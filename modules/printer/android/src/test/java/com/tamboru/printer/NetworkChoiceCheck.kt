package com.tamboru.printer

import com.tamboru.printer.NetworkKind.LOCAL
import com.tamboru.printer.NetworkKind.OTHER
import com.tamboru.printer.NetworkKind.VPN

fun main() {
  // The Wi-Fi has no internet, so mobile data is the default network.
  expect("wifi", default("mobile", OTHER, 0), route("wifi", LOCAL, 24))
  expect("wifi", null, route("wifi", LOCAL, 24))
  // The printer is in another subnet, behind the shop's router.
  expect("wifi", default("mobile", OTHER, 0), route("wifi", LOCAL, 0))
  // Only one of two local networks has the printer.
  expect("cable", default("wifi", LOCAL, 0), route("cable", LOCAL, 24))
  expect("cable", default("mobile", OTHER, 0), route("wifi", LOCAL, 0), route("cable", LOCAL, 24))
  expect("cable", default("mobile", OTHER, 0), route("wifi", LOCAL, null), route("cable", LOCAL, 0))

  // The default network reaches the printer as well, or no other network does.
  expect(null, default("wifi", LOCAL, 24), route("mobile", OTHER, 0))
  expect(null, default("cable", LOCAL, 24), route("wifi", LOCAL, 24))
  expect(null, default("cable", LOCAL, 0), route("wifi", LOCAL, 0))
  expect(null, default("mobile", OTHER, 30), route("wifi", LOCAL, 24))
  expect(null, default("mobile", OTHER, 0))
  expect(null, null)

  // A VPN is used if it has a route to the printer.
  expect(null, default("vpn", VPN, 0), route("wifi", LOCAL, 24))
  expect("wifi", default("vpn", VPN, null), route("wifi", LOCAL, 24))

  // The printer has a public address.
  expect(null, default("mobile", OTHER, 0), route("wifi", LOCAL, 0), isPrivateAddress = false)
  expect("wifi", default("mobile", OTHER, 0), route("wifi", LOCAL, 24), isPrivateAddress = false)
}

private fun expect(
  choice: String?,
  default: PrinterRoute<String>?,
  vararg others: PrinterRoute<String>,
  isPrivateAddress: Boolean = true,
) {
  val chosen = chooseNetwork(others.toList() + listOfNotNull(default), isPrivateAddress)
  check(chosen == choice) { "$chosen instead of $choice" }
}

private fun default(network: String, kind: NetworkKind, prefix: Int?) =
  PrinterRoute(network, kind, prefix, isDefault = true)

private fun route(network: String, kind: NetworkKind, prefix: Int?) =
  PrinterRoute(network, kind, prefix, isDefault = false)
