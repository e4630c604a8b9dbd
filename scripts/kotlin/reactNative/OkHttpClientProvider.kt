/**
 * The files in this folder declare the parts of React Native and OkHttp 4.9 that our modules use,
 * so that they can be compiled without them.
 */

package com.facebook.react.modules.network

import okhttp3.OkHttpClient

object OkHttpClientProvider {
  @JvmStatic fun setOkHttpClientFactory(factory: OkHttpClientFactory?) {}

  @JvmStatic fun createClientBuilder() = OkHttpClient.Builder()
}

fun interface OkHttpClientFactory {
  fun createNewNetworkModuleClient(): OkHttpClient
}

fun interface CustomClientBuilder {
  fun apply(builder: OkHttpClient.Builder)
}
