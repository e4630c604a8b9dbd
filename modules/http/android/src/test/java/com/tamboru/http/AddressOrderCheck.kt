package com.tamboru.http

import java.io.IOException
import java.net.InetAddress
import java.net.InetSocketAddress
import java.net.Proxy
import okhttp3.Call
import okhttp3.Dns

private val ipv4 = InetAddress.getByName("192.0.2.1")
private val ipv6 = InetAddress.getByName("2001:db8::1")

private val order =
  AddressOrder(
    object : Dns {
      override fun lookup(hostname: String) = listOf(ipv6, ipv4)
    }
  )

private val call =
  object : Call {
    override fun isCanceled() = true
  }

private fun fail(address: InetAddress) =
  order.connectFailed(call, InetSocketAddress(address, 443), Proxy.NO_PROXY, null, IOException())

private fun connect(address: InetAddress) =
  order.connectEnd(call, InetSocketAddress(address, 443), Proxy.NO_PROXY, null)

private fun checkFirst(expected: InetAddress, situation: String) =
  check(order.lookup("shop.example").first() == expected) { situation }

fun main() {
  checkFirst(ipv4, "IPv4 comes first.")
  fail(ipv4)
  checkFirst(ipv6, "If IPv4 has failed, IPv6 comes first.")
  fail(ipv6)
  checkFirst(ipv4, "If both have failed, IPv4 is tried again.")
  connect(ipv4)
  fail(ipv4)
  checkFirst(ipv4, "An address that worked stays first after one failure if the other never worked.")
  fail(ipv4)
  checkFirst(ipv6, "An address that fails again and again is no longer first.")
  repeat(10) { fail(ipv4) }
  fail(ipv6)
  checkFirst(ipv4, "Many requests that fail at once don't keep an address from being tried again.")
}
