package com.tamboru.printer

import java.io.IOException
import java.net.ConnectException
import java.net.InetAddress
import java.net.InetSocketAddress
import java.net.Socket
import java.net.SocketTimeoutException

private const val RETRY_MS = 500L

/** How long to wait for the printer to close the connection, both before and after a document. */
private const val CLOSING_MS = 300

/**
 * Binds a new socket to the network that reaches the printer. Returns false if the socket stays
 * unbound, and so uses the default network.
 */
typealias BindSocket = (socket: Socket, printer: InetAddress) -> Boolean

/**
 * Sends a document to a network printer. Many printers take one connection at a time, and refuse
 * the next one until the last document is printed. So a refused connection is tried again until
 * half of `timeoutMs` has passed.
 */
fun printLan(host: String, port: Int, bytes: ByteArray, timeoutMs: Long, bind: BindSocket): Int {
  val left = countdown(timeoutMs)
  val printer = within(left(), "tcp timeout") { InetSocketAddress(host, port) }
  while (true) {
    try {
      send(printer, bytes, left, bind)
      return bytes.size
    } catch (error: IOException) {
      if (!isRefusal(error) || left() < timeoutMs / 2) throw error
      Thread.sleep(RETRY_MS)
    }
  }
}

private fun send(printer: InetSocketAddress, bytes: ByteArray, left: () -> Long, bind: BindSocket) {
  // Keeps the last third of the time for another try on the default network.
  val socket = connectBound(printer, left() * 2 / 3 + 1, bind) ?: Socket()
  try {
    socket.setSoLinger(true, 0)
    within(left(), "tcp timeout") {
      if (!socket.isConnected) socket.connect(printer)
      requireOpen(socket)
      socket.getOutputStream().write(bytes)
    }
    finish(socket)
  } finally {
    runCatching(socket::close)
  }
}

/**
 * Connects to the printer on the network that `bind` chooses. Throws if the printer refuses.
 * Returns null if the socket isn't bound or doesn't connect for another reason; the default network
 * may still reach the printer.
 */
private fun connectBound(printer: InetSocketAddress, ms: Long, bind: BindSocket): Socket? {
  val address = printer.address ?: return null
  val socket = Socket()
  val isConnected = runCatching {
    bind(socket, address).also { isBound -> if (isBound) socket.connect(printer, ms.toInt()) }
  }.getOrElse { if (isRefusal(it)) throw it else false }
  if (isConnected) return socket
  runCatching(socket::close)
  return null
}

/**
 * Whether the printer has refused the connection. If Android can't reach the printer, it throws a
 * `ConnectException`, too, but with another message.
 */
private fun isRefusal(error: Throwable) =
  error is ConnectException && error.message.orEmpty().contains("refused")

/**
 * Throws the same error as for a refused connection if the printer closes this one. Some busy
 * printers accept a connection and close it at once, and a document would be lost without an error.
 */
private fun requireOpen(socket: Socket) {
  try {
    if (!isEndedSoon(socket)) return
    // Some print servers end only their own side of the connection, and still print. So this writes
    // ESC @, with which every document begins anyway. If both sides are closed, the printer answers
    // the first octet with a reset, and writing the second one fails.
    socket.getOutputStream().write(27)
    Thread.sleep(CLOSING_MS.toLong())
    socket.getOutputStream().write(64)
  } catch (_: IOException) {
    throw ConnectException("Connection refused")
  }
}

/**
 * Lets the printer get the end of the document before the connection is closed. If the printer's
 * own messages were left unread, closing would cut off that end. So they are read for a moment.
 */
private fun finish(socket: Socket) {
  try {
    socket.setSoLinger(false, 0)
    socket.shutdownOutput()
    isEndedSoon(socket)
  } catch (_: IOException) {}
}

/**
 * Reads the printer's messages for a moment. Returns whether the printer ends its side of the
 * connection.
 */
private fun isEndedSoon(socket: Socket): Boolean {
  val left = countdown(CLOSING_MS.toLong())
  socket.soTimeout = CLOSING_MS
  try {
    while (left() > 1) if (socket.getInputStream().read() < 0) return true
  } catch (_: SocketTimeoutException) {}
  return false
}
