package com.tamboru.pins

import java.io.File

/** The app's unit tests make the same hashes from the same file. */
fun main() {
  val examples = File("modules/pins/hashes.txt").readLines()
  check(examples.isNotEmpty())
  for (example in examples) {
    val (rounds, salt, pin, hash) = example.split(" ")
    check(hashPin(pin, salt, rounds.toInt()) == hash) { example }
  }
}
