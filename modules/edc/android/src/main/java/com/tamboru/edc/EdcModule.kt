package com.tamboru.edc

import android.content.Intent
import expo.modules.kotlin.Promise
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.util.concurrent.ConcurrentHashMap
import java.util.concurrent.atomic.AtomicInteger

private const val FIRST_REQUEST = 0x7ed0

/** Sends a payment to a bank's app on this device, and returns the app's answer. */
class EdcModule : Module() {
  private val asked = ConcurrentHashMap<Int, Promise>()
  private val lastRequest = AtomicInteger(FIRST_REQUEST)

  override fun definition() = ModuleDefinition {
    Name("TamboruEdc")

    AsyncFunction("ask") { packageName: String, extras: Map<String, String>, promise: Promise ->
      // Names the bank's app, so that only that app gets the payment and can answer. Otherwise any
      // app could approve a payment.
      val intent = Intent(Intent.ACTION_VIEW).setPackage(packageName)
      for ((name, text) in extras) intent.putExtra(name, text)
      val request = lastRequest.incrementAndGet()
      asked[request] = promise
      appContext.throwingActivity.startActivityForResult(intent, request)
    }

    OnActivityResult { _, (request, _, answer) ->
      asked.remove(request)?.let { promise ->
        // Another app has written the answer. If it can't be read, the call must fail without
        // ending this app.
        runCatching { readAnswer(answer) }
          .onSuccess { promise.resolve(it) }
          .onFailure { promise.reject("ERR_EDC", "unreadable answer", it) }
      }
    }
  }
}

@Suppress("DEPRECATION")
private fun readAnswer(answer: Intent?): Map<String, String?> =
  listOf("approvalCode", "cardNo").associateWith { answer?.extras?.get(it)?.toString() }
