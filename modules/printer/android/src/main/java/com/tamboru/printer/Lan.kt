package com.tamboru.printer

import java.io.IOException
import java.net.InetAddress
import java.net.InetSocketAddress
import java.net.Socket

private const val DRAIN_MS = 300L

/**
 * Binds a new socket to the network that reaches the printer. Returns false if the socket stays
 * unbound, and so uses the default network.
 */
typealias BindSocket = (socket: Socket, printer: InetAddress) -> Boolean

fun printLan(host: String, port: Int, bytes: ByteArray, timeoutMs: Long, bind: BindSocket): Int {
  val left = countdown(timeoutMs)
  val printer = within(left(), "tcp timeout") { InetSocketAddress(host, port) }
  // Keeps the last third of the time for another try on the default network.
  val socket = connectBound(printer, left() * 2 / 3 + 1, bind) ?: Socket()
  try {
    socket.setSoLinger(true, 0)
    within(left(), "tcp timeout") {
      if (!socket.isConnected) socket.connect(printer)
      socket.getOutputStream().write(bytes)
    }
    finish(socket)
  } finally {
    runCatching(socket::close)
  }
  return bytes.size
}

/**
 * Connects to the printer on the network that `bind` chooses. Returns null if the socket isn't
 * bound or doesn't connect; the default network may still reach the printer.
 */
private fun connectBound(printer: InetSocketAddress, ms: Long, bind: BindSocket): Socket? {
  val address = printer.address ?: return null
  val socket = Socket()
  val isConnected = runCatching {
    bind(socket, address).also { isBound -> if (isBound) socket.connect(printer, ms.toInt()) }
  }.getOrDefault(false)
  if (isConnected) return socket
  runCatching(socket::close)
  return null
}

/**
 * Lets the printer get the end of the document before the connection is closed. If the printer's
 * own messages were left unread, closing would cut off that end. So they are read for a moment.
 */
private fun finish(socket: Socket) {
  try {
    socket.setSoLinger(false, 0)
    socket.shutdownOutput()
    within(DRAIN_MS, "drained") { while (socket.getInputStream().read() >= 0) {} }
  } catch (_: IOException) {}
}
