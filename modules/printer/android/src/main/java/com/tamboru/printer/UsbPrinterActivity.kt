package com.tamboru.printer

import android.app.Activity
import android.os.Bundle

/**
 * Android starts this activity each time that a USB printer is switched on, and thereby lets the app print on it.
 * The user agrees to it once and for good. The activity shows nothing. The main activity isn't started in its place:
 * Android would close the screens above it, such as the bank's app in the middle of a payment.
 */
class UsbPrinterActivity : Activity() {
  override fun onCreate(savedInstanceState: Bundle?) {
    super.onCreate(savedInstanceState)
    finish()
  }
}
