package com.tamboru.printer

import java.net.ConnectException
import java.net.InetAddress
import java.net.InetSocketAddress
import java.net.ServerSocket
import java.net.Socket
import java.net.SocketTimeoutException
import java.util.concurrent.CompletableFuture.supplyAsync
import java.util.concurrent.TimeUnit.SECONDS

private val HERE = InetAddress.getLoopbackAddress()
private val UNBOUND: BindSocket = { _, _ -> false }
private val DOCUMENT = byteArrayOf(27, 64, 7)

private const val ANDROID_REFUSAL =
  "failed to connect to /10.0.0.9 (port 9100) from /10.0.0.2 (port 40404) after 9999ms: " +
    "isConnected failed: ECONNREFUSED (Connection refused)"

fun main() {
  slowPrinterGetsEveryOctet()
  silentPrinterGetsNothing()
  stuckPrinterGetsNoMore()
  printerGetsItOnceWhateverBecomesOfTheBinding()
  busyPrinterGetsItLater()
  printerThatEndsItsOwnSideGetsItOnce()
  refusalIsNoReasonForTheDefaultNetwork()
  closedPortRefuses()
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

/** The printer refuses connections while it prints another document, or closes them at once. */
private fun busyPrinterGetsItLater() {
  val rejections = listOf<(ServerSocket) -> Unit>(
    {},
    { it.accept().close() },
    { reset(it.accept()) },
    { it.accept().use { printer -> printer.getOutputStream().write(0) } },
  )
  for (reject in rejections) {
    val port = findClosedPort()
    val paper = supplyAsync {
      Thread.sleep(700)
      val server = ServerSocket(port, 1, HERE)
      reject(server)
      val printer = server.accept()
      // The printer has the whole document then, so the reset is no reason to send it again.
      printer.getInputStream().readBytes().also { reset(printer) }
    }
    check(printLan("127.0.0.1", port, DOCUMENT, 5_000) { _, _ -> true } == DOCUMENT.size)
    check(paper.get(10, SECONDS).contentEquals(DOCUMENT))
  }
}

/**
 * Such a connection looks like one that a busy printer has closed. But if this printer breaks off
 * later, the document must not be sent again: its beginning is on paper.
 */
private fun printerThatEndsItsOwnSideGetsItOnce() {
  val server = ServerSocket(0, 1, HERE)
  val document = ByteArray(20_000_000) { it.toByte() }
  val paper = supplyAsync {
    val printer = server.accept()
    printer.shutdownOutput()
    printer.getInputStream().readNBytes(1_000).also { reset(printer) }
  }
  check(failure { printLan("127.0.0.1", server.localPort, document, 2_000, UNBOUND) } != null)
  check(paper.get(10, SECONDS).contentEquals(byteArrayOf(27, 64) + document.copyOf(998)))
  server.soTimeout = 100
  check(failure { server.accept() } != null)
}

/** The default network may be mobile data, on which the printer would never answer. */
private fun refusalIsNoReasonForTheDefaultNetwork() {
  val server = ServerSocket(0, 1, HERE)
  var tries = 0
  printLan("127.0.0.1", server.localPort, DOCUMENT, 2_000) { _, _ ->
    tries += 1
    if (tries == 1) throw ConnectException(ANDROID_REFUSAL)
    true
  }
  check(tries == 2)
}

private fun closedPortRefuses() {
  val print = { printLan("127.0.0.1", findClosedPort(), DOCUMENT, 1_000, UNBOUND) }
  check(failure(print) == "Connection refused")
}

private fun findClosedPort(): Int = ServerSocket(0, 1, HERE).use { it.localPort }

private fun reset(socket: Socket) {
  socket.setSoLinger(true, 0)
  socket.close()
}

private fun failure(work: () -> Any): String? = runCatching(work).exceptionOrNull()?.message
