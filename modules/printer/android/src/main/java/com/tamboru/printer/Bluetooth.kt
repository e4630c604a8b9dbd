package com.tamboru.printer

import android.bluetooth.BluetoothAdapter
import android.bluetooth.BluetoothManager
import android.bluetooth.BluetoothSocket
import android.content.Context
import java.io.IOException
import java.util.UUID

private val SERIAL_PORT = UUID.fromString("00001101-0000-1000-8000-00805F9B34FB")
private const val CONNECT_MS = 12_000L

fun bluetoothOf(context: Context): BluetoothAdapter {
  val manager = context.getSystemService(Context.BLUETOOTH_SERVICE) as BluetoothManager?
  val adapter = manager?.adapter ?: throw PrinterError("no bluetooth")
  if (!adapter.isEnabled) throw PrinterError("bluetooth is off")
  return adapter
}

fun listBondedBt(context: Context): List<Map<String, String>> =
  bluetoothOf(context).bondedDevices.map {
    mapOf("name" to (it.name ?: it.address), "mac" to it.address)
  }

fun printBt(context: Context, address: String, bytes: ByteArray): Int {
  val adapter = bluetoothOf(context)
  // A running search for devices disturbs the connection, so it is cancelled first. Cancelling
  // needs a permission that printing doesn't, so a failure is ignored.
  runCatching(adapter::cancelDiscovery)

  val printer = adapter.getRemoteDevice(address.uppercase())
  val socket = connectPatiently {
    try {
      connect(printer.createRfcommSocketToServiceRecord(SERIAL_PORT))
    } catch (_: IOException) {
      connect(printer.createInsecureRfcommSocketToServiceRecord(SERIAL_PORT))
    }
  }
  try {
    val fullMs = fillMemory(printer.address, bytes)
    within(CALL_MS + fullMs(), "bluetooth timeout") { socket.outputStream.write(bytes) }
    // Closing the socket drops bytes that were written but haven't arrived yet. Nothing reports
    // their arrival, so this waits for the time that they usually need once the printer has room.
    Thread.sleep(fullMs() + 500 + bytes.size / 10)
  } finally {
    runCatching(socket::close)
  }
  return bytes.size
}

private fun connect(socket: BluetoothSocket): BluetoothSocket {
  try {
    within(CONNECT_MS, "bluetooth timeout", socket::connect)
  } catch (error: IOException) {
    runCatching(socket::close)
    throw error
  }
  return socket
}
