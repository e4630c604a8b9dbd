package com.tamboru.printer

import android.bluetooth.BluetoothDevice
import android.bluetooth.BluetoothGatt
import android.bluetooth.BluetoothGattCallback
import android.bluetooth.BluetoothGattCharacteristic
import android.bluetooth.BluetoothProfile
import android.bluetooth.le.ScanCallback
import android.bluetooth.le.ScanResult
import android.bluetooth.le.ScanSettings
import android.content.Context
import java.util.concurrent.ConcurrentHashMap
import java.util.concurrent.LinkedBlockingQueue
import java.util.concurrent.TimeUnit.MILLISECONDS

private const val SCAN_MS = 8_000L
private const val STEP_MS = 10_000L
/** How long the last bytes need to reach the printer. The connection stays open for that time. */
private const val TRAVEL_MS = 500L
private const val LARGEST_VALUE = 512

/**
 * Services that any Bluetooth device can have: its name, maker and battery level. Documents can't
 * be sent to them.
 */
private val COMMON_SERVICES = setOf("1800", "1801", "180a", "180f")

/** Searches for Bluetooth LE devices for some seconds, and returns those that send a name. */
fun scanBlePrinters(context: Context): List<Map<String, String>> {
  val scanner = bluetoothOf(context).bluetoothLeScanner ?: throw PrinterError("bluetooth is off")
  val names = ConcurrentHashMap<String, String>()
  val callback = object : ScanCallback() {
    override fun onScanResult(callbackType: Int, result: ScanResult) {
      val name = result.scanRecord?.deviceName
      if (!name.isNullOrBlank()) names[result.device.address] = name
    }
  }
  // In the default mode, the scan listens only a tenth of the time.
  val settings = ScanSettings.Builder().setScanMode(ScanSettings.SCAN_MODE_LOW_LATENCY).build()
  scanner.startScan(emptyList(), settings, callback)
  try {
    Thread.sleep(SCAN_MS)
  } finally {
    scanner.stopScan(callback)
  }
  return names.map { (mac, name) -> mapOf("name" to name, "mac" to mac) }
}

fun printBle(context: Context, address: String, bytes: ByteArray): Int {
  val printer = bluetoothOf(context).getRemoteDevice(address.uppercase())
  val (gatt, steps) = connectPatiently { connect(context, printer) }
  try {
    val inlet = findInlet(gatt) ?: throw PrinterError("not a printer")
    val fullMs = fillMemory(gatt.device.address, bytes)
    val pieceSize = steps.pieceSize
    for (start in bytes.indices step pieceSize) {
      write(gatt, inlet, bytes.copyOfRange(start, minOf(start + pieceSize, bytes.size)))
      steps.await(Step.WRITTEN)
    }
    Thread.sleep(fullMs() + TRAVEL_MS)
  } finally {
    end(gatt)
  }
  return bytes.size
}

/**
 * Connects to the printer and prepares the connection for a document. Just after an earlier
 * connection, the new one is sometimes lost before it is ready.
 */
private fun connect(context: Context, printer: BluetoothDevice): Pair<BluetoothGatt, BleSteps> {
  val steps = BleSteps()
  val gatt = printer.connectGatt(context, false, steps, BluetoothDevice.TRANSPORT_LE)
    ?: throw PrinterError("no bluetooth")
  try {
    steps.await(Step.CONNECTED)
    gatt.requestConnectionPriority(BluetoothGatt.CONNECTION_PRIORITY_HIGH)
    if (gatt.requestMtu(LARGEST_VALUE + 3)) steps.await(Step.PACKET_SIZE)
    gatt.discoverServices()
    steps.await(Step.SERVICES)
  } catch (error: Exception) {
    end(gatt)
    throw error
  }
  return gatt to steps
}

private fun end(gatt: BluetoothGatt) {
  gatt.disconnect()
  gatt.close()
}

/** Finds the characteristic to which documents are written; null if the device has none. */
private fun findInlet(gatt: BluetoothGatt): BluetoothGattCharacteristic? {
  val writable = BluetoothGattCharacteristic.PROPERTY_WRITE or
    BluetoothGattCharacteristic.PROPERTY_WRITE_NO_RESPONSE
  return gatt.services
    .filter { it.uuid.toString().substring(4, 8) !in COMMON_SERVICES }
    .flatMap { it.characteristics }
    .firstOrNull { it.properties and writable != 0 }
}

/** Sends a piece of a document. Uses deprecated calls, because the newer ones need Android 13. */
@Suppress("DEPRECATION")
private fun write(gatt: BluetoothGatt, inlet: BluetoothGattCharacteristic, piece: ByteArray) {
  // Asks for a response if the printer supports it, so that the next piece is sent only when the
  // printer can take it.
  if (inlet.properties and BluetoothGattCharacteristic.PROPERTY_WRITE != 0) {
    inlet.writeType = BluetoothGattCharacteristic.WRITE_TYPE_DEFAULT
  }
  inlet.value = piece
  if (!gatt.writeCharacteristic(inlet)) throw PrinterError("bluetooth is busy")
}

private enum class Step { CONNECTED, PACKET_SIZE, SERVICES, WRITTEN, FAILED }

/**
 * Waits for the steps of a Bluetooth connection. Android reports each step on another thread, and
 * accepts the next call only after that.
 */
private class BleSteps : BluetoothGattCallback() {
  private val done = LinkedBlockingQueue<Step>()

  @Volatile
  var pieceSize = 20
    private set

  fun await(wanted: Step) {
    do {
      val step = done.poll(STEP_MS, MILLISECONDS) ?: throw PrinterError("bluetooth timeout")
      if (step == Step.FAILED) throw PrinterError("connection lost")
    } while (step != wanted)
  }

  private fun tell(step: Step, status: Int) {
    done.add(if (status == BluetoothGatt.GATT_SUCCESS) step else Step.FAILED)
  }

  override fun onConnectionStateChange(gatt: BluetoothGatt, status: Int, newState: Int) {
    if (newState == BluetoothProfile.STATE_CONNECTED) tell(Step.CONNECTED, status)
    else done.add(Step.FAILED)
  }

  override fun onMtuChanged(gatt: BluetoothGatt, mtu: Int, status: Int) {
    if (status == BluetoothGatt.GATT_SUCCESS) pieceSize = minOf(mtu - 3, LARGEST_VALUE)
    done.add(Step.PACKET_SIZE)
  }

  override fun onServicesDiscovered(gatt: BluetoothGatt, status: Int) = tell(Step.SERVICES, status)

  override fun onCharacteristicWrite(
    gatt: BluetoothGatt,
    characteristic: BluetoothGattCharacteristic,
    status: Int,
  ) = tell(Step.WRITTEN, status)
}
