package com.tamboru.printer

private const val LINE = "Nasi Goreng Spesial    Rp 25.000\n"
private const val WIDE_LINE = "Nasi Goreng Spesial                    Rp 25.000\n"
private val RECEIPT = LINE.repeat(30).toByteArray()
private val DRAWER_PULSE = byteArrayOf(27, 64, 27, 112, 0, 50, -56)

fun main() {
  for (lines in listOf(100, 130, 600)) {
    slowPrinterTakesAll(lines, LINE)
    slowPrinterTakesAll(lines, WIDE_LINE)
  }
  // The printer's memory is full now, so a receipt waits as long as the printer needs for it. It
  // waits no longer, even if the connection broke off during the long bill.
  check(fillMemory("600 $LINE", RECEIPT)() in 2_500L..3_000L)
  // Neither a receipt nor the cash drawer waits, whatever another printer does.
  check(fillMemory("other", RECEIPT)() == 0L)
  check(fillMemory("other", DRAWER_PULSE)() == 0L)
}

/** The printer has a memory of 4 KB and prints 50 mm a second, so it needs 85 ms for a line. */
private fun slowPrinterTakesAll(lines: Int, line: String) {
  val waitMs = fillMemory("$lines $line", line.repeat(lines).toByteArray())()
  val linesLeft = lines - waitMs / 85
  check(linesLeft * line.length <= 4096) { "$linesLeft of $lines lines left: $line" }
}
