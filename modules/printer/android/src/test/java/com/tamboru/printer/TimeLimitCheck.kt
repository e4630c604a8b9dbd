package com.tamboru.printer

fun main() {
  // A printer that refuses at first gets the document. One that is switched off isn't tried again.
  check(countTries(refusals = 2, ms = 0) == 3)
  check(countTries(refusals = 2, ms = 7_500) == 1)
}

private fun countTries(refusals: Int, ms: Long): Int {
  var tries = 0
  runCatching {
    connectPatiently {
      tries += 1
      Thread.sleep(ms)
      if (tries <= refusals) throw PrinterError("refused")
    }
  }
  return tries
}
