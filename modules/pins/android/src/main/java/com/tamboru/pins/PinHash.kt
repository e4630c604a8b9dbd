package com.tamboru.pins

import java.security.MessageDigest

private val DIGITS = "0123456789abcdef".toByteArray()

/** Hashes a PIN. The result must be the same as that of `src/session/pinHash.ts`. */
fun hashPin(pin: String, salt: String, rounds: Int): String {
  val sha256 = MessageDigest.getInstance("SHA-256")
  val typed = lowBytes(":$pin")
  var hash = toHex(sha256.digest(lowBytes(salt) + typed))
  for (round in 1..rounds) {
    hash = toHex(sha256.digest(hash + typed + ":$round".toByteArray()))
  }
  return String(hash)
}

private fun lowBytes(text: String) = ByteArray(text.length) { text[it].code.toByte() }

private fun toHex(bytes: ByteArray): ByteArray {
  val hex = ByteArray(2 * bytes.size)
  for ((index, byte) in bytes.withIndex()) {
    hex[2 * index] = DIGITS[byte.toInt() shr 4 and 15]
    hex[2 * index + 1] = DIGITS[byte.toInt() and 15]
  }
  return hex
}
