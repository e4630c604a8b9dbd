package com.tamboru.http

import android.app.Application
import android.content.Context
import com.facebook.react.modules.network.OkHttpClientProvider
import expo.modules.core.interfaces.ApplicationLifecycleListener
import expo.modules.core.interfaces.Package

/**
 * Sets up `HttpClientFactory` when the app starts, before React Native creates its first HTTP
 * client. Expo finds this class by the file's name, which must end in "Package".
 */
class HttpPackage : Package {
  override fun createApplicationLifecycleListeners(
    context: Context,
  ): List<ApplicationLifecycleListener> =
    listOf(
      object : ApplicationLifecycleListener {
        override fun onCreate(application: Application) {
          OkHttpClientProvider.setOkHttpClientFactory(HttpClientFactory(application))
        }
      },
    )
}
