package com.facebook.react.modules.network

import okhttp3.OkHttpClient

/** In this folder: as much of React Native and OkHttp 4.9 as our modules use. */
object OkHttpClientProvider {
  @JvmStatic fun setOkHttpClientFactory(factory: OkHttpClientFactory?) {}

  @JvmStatic fun createClientBuilder() = OkHttpClient.Builder()
}

fun interface OkHttpClientFactory {
  fun createNewNetworkModuleClient(): OkHttpClient
}
