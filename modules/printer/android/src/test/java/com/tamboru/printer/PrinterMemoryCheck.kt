package com.tamboru.printer

private const val LINE = "Nasi Goreng Spesial    Rp 25.000\n"
private const val RECEIPT_LINES = 30
private val RECEIPT = LINE.repeat(RECEIPT_LINES).toByteArray()
private val DRAWER_PULSE = byteArrayOf(27, 64, 27, 112, 0, 50, -56)

fun main() {
  for (receipts in listOf(5, 6, 20)) slowPrinterTakesAll(receipts)
  // Neither a receipt nor the cash drawer waits, whatever another printer does.
  check(fillMemory("other", RECEIPT)() == 0L)
  check(fillMemory("other", DRAWER_PULSE)() == 0L)
}

/** The printer has a memory of 4 KB and prints 50 mm a second, so it needs 75 ms for a line. */
private fun slowPrinterTakesAll(receipts: Int) {
  val waitMs = List(receipts) { fillMemory("$receipts", RECEIPT) }.last()()
  val linesLeft = receipts * RECEIPT_LINES - waitMs / 75
  check(linesLeft * LINE.length <= 4096) { "$linesLeft lines left of $receipts receipts" }
}
