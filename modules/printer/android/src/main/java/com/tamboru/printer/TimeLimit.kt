package com.tamboru.printer

import java.io.IOException
import java.util.concurrent.FutureTask
import java.util.concurrent.TimeUnit.MILLISECONDS
import java.util.concurrent.TimeoutException
import kotlin.concurrent.thread

/** The cashier reads its message behind the printer's name. */
class PrinterError(message: String) : IOException(message)

/** The app sets no limit of its own, and must have each answer after 30 s. */
const val CALL_MS = 28_000L

/** Tells at any time how much is left, and never less than a moment. */
fun countdown(ms: Long): () -> Long {
  val end = System.nanoTime() / 1_000_000 + ms
  return { maxOf(1, end - System.nanoTime() / 1_000_000) }
}

/** For work that blocks as long as a printer is silent. Whoever gives up has to close what it uses. */
fun <T> within(ms: Long, late: String, work: () -> T): T {
  val task = FutureTask { runCatching(work) }
  thread(block = task::run)
  try {
    return task.get(ms, MILLISECONDS).getOrThrow()
  } catch (_: TimeoutException) {
    // What ends in this very moment counts, or the document would be printed twice.
    if (task.cancel(false)) throw PrinterError(late)
    return task.get().getOrThrow()
  }
}
