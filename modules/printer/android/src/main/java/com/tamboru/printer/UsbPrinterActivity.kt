package com.tamboru.printer

import android.app.Activity
import android.os.Bundle

/**
 * Gets the permission to use a USB printer. Android starts this activity when such a printer is
 * switched on, and asks the user. It doesn't ask again if the user lets it remember the answer. The
 * activity shows nothing. The main activity can't do this: Android would close the screens above
 * it, such as a bank's app during a payment.
 */
class UsbPrinterActivity : Activity() {
  override fun onCreate(savedInstanceState: Bundle?) {
    super.onCreate(savedInstanceState)
    finish()
  }
}
