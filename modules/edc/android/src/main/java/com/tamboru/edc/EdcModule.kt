package com.tamboru.edc

import android.content.Intent
import expo.modules.kotlin.Promise
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.util.concurrent.ConcurrentHashMap
import java.util.concurrent.atomic.AtomicInteger

private const val FIRST_REQUEST = 0x7ed0

class EdcModule : Module() {
  private val asked = ConcurrentHashMap<Int, Promise>()
  private val lastRequest = AtomicInteger(FIRST_REQUEST)

  override fun definition() = ModuleDefinition {
    Name("TamboruEdc")

    AsyncFunction("ask") { packageName: String, extras: Map<String, String>, promise: Promise ->
      // Without the package, any app that answers could approve a payment.
      val intent = Intent(Intent.ACTION_VIEW).setPackage(packageName)
      for ((name, text) in extras) intent.putExtra(name, text)
      val request = lastRequest.incrementAndGet()
      asked[request] = promise
      appContext.throwingActivity.startActivityForResult(intent, request)
    }

    OnActivityResult { _, (request, _, answer) ->
      asked.remove(request)?.let { promise ->
        // Another app has written it: what can't be read must not end this one.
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
