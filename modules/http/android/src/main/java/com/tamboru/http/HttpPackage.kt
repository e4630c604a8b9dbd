package com.tamboru.http

import android.app.Application
import android.content.Context
import com.facebook.react.modules.network.OkHttpClientProvider
import com.facebook.react.modules.websocket.WebSocketModule
import expo.modules.core.interfaces.ApplicationLifecycleListener
import expo.modules.core.interfaces.Package
import java.util.concurrent.TimeUnit

/**
 * How long a websocket may take to open. The limit ends when it is open. React Native can't close
 * one that isn't open yet, and OkHttp handles only 64 websockets at once: without a limit, those
 * that a server never answers would block all others for good.
 */
private const val OPENING_SECONDS = 15L

/**
 * Sets up the HTTP clients when the app starts, before React Native creates the first one. Expo
 * finds this class by the file's name, which must end in "Package".
 */
class HttpPackage : Package {
  override fun createApplicationLifecycleListeners(
    context: Context,
  ): List<ApplicationLifecycleListener> =
    listOf(
      object : ApplicationLifecycleListener {
        override fun onCreate(application: Application) {
          OkHttpClientProvider.setOkHttpClientFactory(HttpClientFactory(application))
          WebSocketModule.setCustomClientBuilder {
            it.callTimeout(OPENING_SECONDS, TimeUnit.SECONDS)
          }
        }
      },
    )
}
