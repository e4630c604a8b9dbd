package com.tamboru.printer

import android.content.Context
import android.util.Base64
import expo.modules.kotlin.Promise
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import kotlin.concurrent.thread

class PrinterModule : Module() {
  private val context: Context
    get() = appContext.reactContext ?: throw PrinterError("the app is closing")

  override fun definition() = ModuleDefinition {
    Name("TamboruPrinter")

    AsyncFunction("printLan") { host: String, port: Int, data: String, ms: Int, promise: Promise ->
      answer(promise) {
        printLan(host, port, decode(data), ms.toLong()) { socket, printer ->
          bindToPrinterNetwork(context, socket, printer)
        }
      }
    }
    AsyncFunction("printBt") { address: String, data: String, promise: Promise ->
      answer(promise) { printBt(context, address, decode(data)) }
    }
    AsyncFunction("printBle") { address: String, data: String, promise: Promise ->
      answer(promise) { printBle(context, address, decode(data)) }
    }
    AsyncFunction("printUsb") { vendorId: Int, productId: Int, data: String, promise: Promise ->
      answer(promise) { printUsb(context, vendorId, productId, decode(data)) }
    }
    AsyncFunction("requestUsbPermission") { vendorId: Int, productId: Int, promise: Promise ->
      answer(promise) { requestUsbPermission(context, vendorId, productId) }
    }
    AsyncFunction("listBondedBt") { promise: Promise ->
      answer(promise) { listBondedBt(context) }
    }
    AsyncFunction("scanBlePrinters") { promise: Promise ->
      answer(promise) { scanBlePrinters(context) }
    }
    AsyncFunction("listUsbDevices") { promise: Promise ->
      answer(promise) { listUsbDevices(context) }
    }
    AsyncFunction("startWsService") { promise: Promise ->
      answer(promise) { startKeepAlive(context) }
    }
    AsyncFunction("stopWsService") { promise: Promise ->
      answer(promise) { stopKeepAlive(context) }
    }
  }
}

/**
 * Does the work on a thread of its own and answers the call. Expo runs all modules' functions on
 * one thread, which a printer that doesn't answer would block.
 */
private fun answer(promise: Promise, work: () -> Any) {
  thread {
    try {
      promise.resolve(work())
    } catch (error: SecurityException) {
      promise.reject("ERR_PRINTER", "not allowed on this device", error)
    } catch (error: Exception) {
      promise.reject("ERR_PRINTER", error.message ?: error.javaClass.simpleName, error)
    }
  }
}

private fun decode(data: String): ByteArray {
  val bytes = Base64.decode(data, Base64.DEFAULT)
  if (bytes.isEmpty()) throw PrinterError("nothing to print")
  return bytes
}
