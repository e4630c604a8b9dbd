package com.tamboru.http

import java.io.IOException
import java.net.Inet6Address
import java.net.InetAddress
import java.net.InetSocketAddress
import java.net.Proxy
import java.util.concurrent.ConcurrentHashMap
import okhttp3.Call
import okhttp3.Dns
import okhttp3.EventListener
import okhttp3.Protocol

/**
 * Decides which of a server's addresses is tried first. OkHttp tries the first one until the app
 * cancels the request, and would do the same each time. So an address that can't be reached must
 * not stay the first. Some routers announce IPv6 but can't reach the internet with it, so IPv4 comes
 * first otherwise.
 */
internal class AddressOrder(private val dns: Dns) : EventListener(), Dns {
  /**
   * For each address to which connecting has failed since it last worked: when it failed last. The
   * first failure counts as long ago, because the app may only have cancelled the request.
   */
  private val failures = ConcurrentHashMap<InetAddress, Long>()

  override fun lookup(hostname: String): List<InetAddress> =
    dns.lookup(hostname).sortedWith(compareBy({ failures[it] ?: 0L }, { it is Inet6Address }))

  override fun connectEnd(
    call: Call,
    inetSocketAddress: InetSocketAddress,
    proxy: Proxy,
    protocol: Protocol?,
  ) {
    inetSocketAddress.address?.let { failures.remove(it) }
  }

  override fun connectFailed(
    call: Call,
    inetSocketAddress: InetSocketAddress,
    proxy: Proxy,
    protocol: Protocol?,
    ioe: IOException,
  ) {
    inetSocketAddress.address?.let { failures.merge(it, 1L) { _, _ -> System.nanoTime() } }
  }
}
