package com.tamboru.http

import android.content.Context
import com.facebook.react.modules.network.OkHttpClientFactory
import com.facebook.react.modules.network.OkHttpClientProvider
import java.io.File
import java.io.IOException
import java.util.concurrent.TimeUnit
import okhttp3.Cache
import okhttp3.ConnectionPool
import okhttp3.Interceptor
import okhttp3.OkHttpClient
import okhttp3.Response
import okhttp3.internal.connection.RealConnection

/**
 * OkHttp ends a connection, with all its requests, when a ping isn't answered before the next one. On a slow line the
 * answer waits behind a photo that is being uploaded. So the pause is as long as the app waits for any answer.
 */
private const val PING_SECONDS = 30L

private const val CACHE_BYTES = 10L * 1024 * 1024

/**
 * Makes the HTTP clients of `fetch`, pictures and websockets. They are set up as React Native's own, and also leave
 * connections that have died without being closed, as they do when a router restarts.
 */
internal class HttpClientFactory(private val context: Context) : OkHttpClientFactory {
  // All clients share it: two caches would damage each other's files in this folder.
  private val cache by lazy { Cache(File(context.cacheDir, "http-cache"), CACHE_BYTES) }

  override fun createNewNetworkModuleClient(): OkHttpClient {
    val pool = ConnectionPool()
    return OkHttpClientProvider.createClientBuilder()
      .cache(cache)
      .connectionPool(pool)
      .pingInterval(PING_SECONDS, TimeUnit.SECONDS)
      .addNetworkInterceptor(UnansweredRequests(pool))
      .build()
  }
}

/**
 * When the app gives up a request that has no answer yet, the next one gets a new connection: the old one may be dead.
 * Other requests on the old one go on, since the server may only be slow.
 */
private class UnansweredRequests(private val pool: ConnectionPool) : Interceptor {
  override fun intercept(chain: Interceptor.Chain): Response =
    try {
      chain.proceed(chain.request())
    } catch (error: IOException) {
      if (chain.call().isCanceled()) {
        (chain.connection() as? RealConnection)?.let { synchronized(it) { it.noNewExchanges = true } }
        pool.evictAll()
      }
      throw error
    }
}
