package com.tamboru.printer

import android.app.Activity
import android.os.Bundle

/**
 * Gets the permission to use a USB printer. When such a printer is plugged in or switched on,
 * Android asks the user and starts this activity. It doesn't ask again if the user lets it remember
 * the answer. The activity shows nothing. The main activity can't do this: Android would close the
 * screens above it, such as a bank's app during a payment.
 */
class UsbPrinterActivity : Activity() {
  override fun onCreate(savedInstanceState: Bundle?) {
    super.onCreate(savedInstanceState)
    finish()
  }
}
