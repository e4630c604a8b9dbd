package com.tamboru.pins

import java.io.File

/**
 * Checks the hashes in `hashes.txt`. The app's unit tests check its TypeScript code with the same
 * file.
 */
fun main() {
  val examples = File("modules/pins/hashes.txt").readLines()
  check(examples.isNotEmpty())
  for (example in examples) {
    val (rounds, salt, pin, hash) = example.split(" ")
    check(hashPin(pin, salt, rounds.toInt()) == hash) { example }
  }
}
