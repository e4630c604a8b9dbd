package com.tamboru.printer

import android.app.PendingIntent
import android.content.BroadcastReceiver
import android.content.Context
import android.content.Intent
import android.content.IntentFilter
import android.hardware.usb.UsbConstants
import android.hardware.usb.UsbDevice
import android.hardware.usb.UsbInterface
import android.hardware.usb.UsbManager
import android.os.Build
import java.util.concurrent.CountDownLatch
import java.util.concurrent.TimeUnit.SECONDS

private const val PIECE_SIZE = 16 * 1024

fun listUsbDevices(context: Context): List<Map<String, Any>> =
  usbOf(context).deviceList.values.map {
    mapOf(
      "name" to (it.productName ?: it.deviceName),
      "vendorId" to it.vendorId,
      "productId" to it.productId,
    )
  }

fun printUsb(context: Context, vendorId: Int, productId: Int, bytes: ByteArray): Int {
  val left = countdown(CALL_MS)
  val usb = usbOf(context)
  val device = findDevice(usb, vendorId, productId) ?: throw PrinterError("usb printer not found")
  // The app looks for the word "permission" in the message, and then asks for the permission. No
  // other message about a USB printer may contain that word.
  if (!usb.hasPermission(device)) throw PrinterError("USB_NO_PERMISSION")

  val port = printerInterface(device) ?: throw PrinterError("not a usb printer")
  val inlet = (0 until port.endpointCount).map(port::getEndpoint).firstOrNull {
    it.type == UsbConstants.USB_ENDPOINT_XFER_BULK && it.direction == UsbConstants.USB_DIR_OUT
  } ?: throw PrinterError("not a usb printer")
  val connection = usb.openDevice(device) ?: throw PrinterError("usb printer does not open")
  try {
    if (!connection.claimInterface(port, true)) throw PrinterError("usb printer is in use")
    var sent = 0
    while (sent < bytes.size) {
      val size = minOf(PIECE_SIZE, bytes.size - sent)
      val taken = connection.bulkTransfer(inlet, bytes, sent, size, left().toInt())
      if (taken <= 0) throw PrinterError("usb timeout")
      sent += taken
    }
  } finally {
    connection.close()
  }
  return bytes.size
}

/**
 * Shows Android's question whether the app may use the printer. Returns false only if the user
 * refuses: throws if they don't answer within a minute, or if the printer isn't connected. Android
 * shows one such question at a time, so a question about another printer waits for this one.
 */
@Synchronized
fun requestUsbPermission(context: Context, vendorId: Int, productId: Int): Boolean {
  val usb = usbOf(context)
  val device = findDevice(usb, vendorId, productId) ?: throw PrinterError("usb printer not found")
  if (usb.hasPermission(device)) return true

  val answered = CountDownLatch(1)
  val receiver = object : BroadcastReceiver() {
    override fun onReceive(context: Context, intent: Intent) = answered.countDown()
  }
  // Each printer has an action of its own. Otherwise a late answer about one printer would count as
  // the answer about another.
  val action = "${context.packageName}.USB_PERMISSION.${device.deviceId}"
  val answer = Intent(action).setPackage(context.packageName)
  register(context, receiver, IntentFilter(action))
  val isAnswered = try {
    usb.requestPermission(
      device,
      PendingIntent.getBroadcast(context, 0, answer, PendingIntent.FLAG_IMMUTABLE),
    )
    answered.await(60, SECONDS)
  } finally {
    context.unregisterReceiver(receiver)
  }
  // The broadcast itself contains no result, because its intent is immutable.
  val isAllowed = usb.hasPermission(device)
  if (!isAnswered && !isAllowed) throw PrinterError("no answer")
  return isAllowed
}

@Suppress("DEPRECATION")
private fun register(context: Context, receiver: BroadcastReceiver, filter: IntentFilter) {
  if (Build.VERSION.SDK_INT >= 33) {
    context.registerReceiver(receiver, filter, Context.RECEIVER_NOT_EXPORTED)
  } else {
    context.registerReceiver(receiver, filter)
  }
}

private fun usbOf(context: Context) = context.getSystemService(Context.USB_SERVICE) as UsbManager

/** Finds a connected USB printer. If both ids are 0, it returns the first printer. */
private fun findDevice(usb: UsbManager, vendorId: Int, productId: Int): UsbDevice? =
  usb.deviceList.values.firstOrNull {
    if (vendorId == 0 && productId == 0) printerInterface(it) != null
    else it.vendorId == vendorId && it.productId == productId
  }

private fun printerInterface(device: UsbDevice): UsbInterface? =
  (0 until device.interfaceCount).map(device::getInterface).firstOrNull {
    it.interfaceClass == UsbConstants.USB_CLASS_PRINTER
  }
