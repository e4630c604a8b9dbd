package com.tamboru.printer

import java.io.IOException
import java.net.InetSocketAddress
import java.net.Socket

private const val DRAIN_MS = 300L

fun printLan(host: String, port: Int, bytes: ByteArray, timeoutMs: Long): Int {
  val socket = Socket()
  try {
    // Closing now drops what the system still has to send: a failed document is printed anew.
    socket.setSoLinger(true, 0)
    within(timeoutMs, "tcp timeout") {
      socket.connect(InetSocketAddress(host, port))
      socket.getOutputStream().write(bytes)
    }
    finish(socket)
  } finally {
    runCatching(socket::close)
  }
  return bytes.size
}

/** Closing with unread input would cut off the document's end, so the printer may talk for a while. */
private fun finish(socket: Socket) {
  try {
    socket.setSoLinger(false, 0)
    socket.shutdownOutput()
    within(DRAIN_MS, "drained") { while (socket.getInputStream().read() >= 0) {} }
  } catch (_: IOException) {}
}
