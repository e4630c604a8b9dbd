package com.tamboru.printer

import java.io.IOException
import java.util.concurrent.FutureTask
import java.util.concurrent.TimeUnit.MILLISECONDS
import java.util.concurrent.TimeoutException
import kotlin.concurrent.thread

/**
 * An error of a printer or its connection. If printing fails, the app shows the message to the
 * cashier after the printer's name.
 */
class PrinterError(message: String) : IOException(message)

/**
 * How long sending a document over Bluetooth or USB may take. Over Bluetooth, a long document gets
 * more time. Bluetooth LE has a limit for each step instead.
 */
const val CALL_MS = 28_000L

private const val PAUSE_MS = 500L

/** Returns a function that returns the remaining milliseconds, at least 1. */
fun countdown(ms: Long): () -> Long {
  val end = System.nanoTime() / 1_000_000 + ms
  return { maxOf(1, end - System.nanoTime() / 1_000_000) }
}

/**
 * Runs blocking work with a time limit. Throws `PrinterError(late)` when the time is up. The work
 * goes on then, so the caller must close the connection that it uses.
 */
fun <T> within(ms: Long, late: String, work: () -> T): T {
  val task = FutureTask { runCatching(work) }
  thread(block = task::run)
  try {
    return task.get(ms, MILLISECONDS).getOrThrow()
  } catch (_: TimeoutException) {
    // If the work ends at this very moment, its result counts. Otherwise the document would be
    // printed twice.
    if (task.cancel(false)) throw PrinterError(late)
    return task.get().getOrThrow()
  }
}

/**
 * Connects to a Bluetooth printer. Tries again for some seconds if that fails at once: a printer
 * can refuse a connection just after the last one, or while another tablet prints.
 */
fun <T> connectPatiently(connect: () -> T): T {
  val left = countdown(7_500)
  while (true) {
    try {
      return connect()
    } catch (error: IOException) {
      if (left() <= PAUSE_MS) throw error
      Thread.sleep(PAUSE_MS)
    }
  }
}
