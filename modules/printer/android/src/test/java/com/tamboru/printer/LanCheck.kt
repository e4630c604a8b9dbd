package com.tamboru.printer

import java.net.InetAddress
import java.net.InetSocketAddress
import java.net.ServerSocket
import java.net.Socket
import java.net.SocketTimeoutException
import java.util.concurrent.CompletableFuture.supplyAsync
import java.util.concurrent.TimeUnit.SECONDS

private val HERE = InetAddress.getLoopbackAddress()
private val UNBOUND: BindSocket = { _, _ -> false }

fun main() {
  slowPrinterGetsEveryOctet()
  silentPrinterGetsNothing()
  stuckPrinterGetsNoMore()
  printerGetsItOnceWhateverBecomesOfTheBinding()
}

/** The printer sends its state, and begins to read only after the app has closed the connection. */
private fun slowPrinterGetsEveryOctet() {
  val server = ServerSocket(0, 1, HERE)
  val document = ByteArray(1_000_000) { it.toByte() }
  val paper = supplyAsync {
    server.accept().use { printer ->
      printer.getOutputStream().write(document, 0, 256)
      Thread.sleep(1_000)
      printer.getInputStream().readBytes()
    }
  }
  check(printLan("127.0.0.1", server.localPort, document, 5_000, UNBOUND) == document.size)
  check(paper.get(10, SECONDS).contentEquals(document))
}

/** The printer accepts the connection only after the time limit, because its queue is full. */
private fun silentPrinterGetsNothing() {
  val server = ServerSocket(0, 1, HERE)
  val others = List(4) { Socket() }
  for (other in others) {
    runCatching { other.connect(InetSocketAddress(HERE, server.localPort), 200) }
  }
  check(failure { printLan("127.0.0.1", server.localPort, ByteArray(256), 1_500, UNBOUND) } == "tcp timeout")
  others.forEach(Socket::close)
  server.soTimeout = 3_000
  var arrived = 0
  try {
    while (true) server.accept().use { arrived += it.getInputStream().readBytes().size }
  } catch (_: SocketTimeoutException) {}
  check(arrived == 0)
}

/**
 * The printer accepts the connection, but reads only a part of the document. After the time limit,
 * it must get nothing more.
 */
private fun stuckPrinterGetsNoMore() {
  val server = ServerSocket(0, 1, HERE)
  val printer = supplyAsync { server.accept() }
  val document = ByteArray(20_000_000)
  check(failure { printLan("127.0.0.1", server.localPort, document, 500, UNBOUND) } == "tcp timeout")
  // Reading must fail. A normal end would mean that Android went on sending the rest.
  check(failure { printer.get(10, SECONDS).getInputStream().readBytes() } != null)
}

private fun printerGetsItOnceWhateverBecomesOfTheBinding() {
  val bindings = listOf<BindSocket>(
    { _, _ -> true },
    { _, _ -> throw SecurityException("not allowed") },
    // The socket is bound, but its network doesn't reach the printer.
    { socket, _ ->
      socket.close()
      true
    },
  )
  for (bind in bindings) {
    val server = ServerSocket(0, 2, HERE)
    check(printLan("127.0.0.1", server.localPort, byteArrayOf(7), 2_000, bind) == 1)
    check(server.accept().use { it.getInputStream().readBytes() }.contentEquals(byteArrayOf(7)))
    server.soTimeout = 100
    check(failure { server.accept() } != null)
  }
}

private fun failure(work: () -> Any): String? = runCatching(work).exceptionOrNull()?.message
