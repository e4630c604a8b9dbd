package com.tamboru.printer

import java.util.concurrent.ConcurrentHashMap

/** How long a slow printer needs for a line, with a share of the time for a QR code. */
private const val LINE_MS = 100L

/** The length of a full line on narrow paper, with its line feed. */
private const val LINE_BYTES = 33

/** How long it prints what fits into a memory of 4 KB. */
private const val MEMORY_MS = 10_000L

/** For each Bluetooth printer, returns how long it still prints what it was sent. */
private val printing = ConcurrentHashMap<String, () -> Long>()

/**
 * Call this before a document is sent to a Bluetooth printer. Returns a function that returns how
 * long the printer's memory can still be full. In that time, the connection must stay open: closing
 * it drops what the printer hasn't taken yet. Printers don't report what they have taken, so the
 * time is calculated from the lines that they were sent lately.
 */
fun fillMemory(address: String, document: ByteArray): () -> Long {
  // The longer lines of wide paper fill the memory sooner, so they count as more than one.
  val lines = maxOf(document.count { it == '\n'.code.toByte() }, document.size / LINE_BYTES)
  // Of earlier documents, the printer has only what is in its memory, even if sending them failed.
  val earlierMs = minOf(printing[address]?.invoke() ?: 0, MEMORY_MS)
  val left = countdown(earlierMs + lines * LINE_MS)
  printing[address] = left
  return { maxOf(0, left() - MEMORY_MS) }
}
